import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { z } from '@vorn/gateway-api/z';
import { LinearIssueSchema } from '../../references/linear-issue';
import {
  asRecord,
  listOf,
  numberOrNull,
  prose,
  readOutsideRecord,
  shortText,
  shortTextOrNull,
  text,
  textOrNull,
} from '../../references/outside-record';
import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { dedupeById } from '../dedupe-by-id';
import { oncePerCall } from '../once-per-call';

const IssueDetailSchema = LinearIssueSchema.extend({
  priority: z.object({ value: numberOrNull, name: shortTextOrNull }).nullable().catch(null),
  /** Markdown. */
  description: prose,
  createdBy: shortTextOrNull,
  /** The states that the issue has been in, from the first to the latest. */
  stateHistory: listOf(
    z.object({ state: z.object({ name: shortText.refine(Boolean), type: textOrNull }), startedAt: textOrNull }),
  ),
  attachments: listOf(z.object({ url: text, title: shortText })),
  recentComments: listOf(
    z.object({ author: shortTextOrNull, body: z.string(), createdAt: textOrNull, url: textOrNull }),
  ),
});
/** An issue as its own card and page show it. */
export type IssueDetail = z.infer<typeof IssueDetailSchema>;

/** Returns null for a record that is no issue. */
export const asLinearIssue = (record: unknown): IssueDetail | null =>
  isIssueRecord(record) ? readOutsideRecord(IssueDetailSchema, record) : null;

function isIssueRecord(record: unknown): record is { id: string; title: string } {
  const { id, title } = asRecord(record) ?? {};
  return typeof id === 'string' && typeof title === 'string';
}

const LIST_TOOL = 'mcp_linear_list_issues';
const GET_TOOL = 'mcp_linear_get_issue';
export const SAVE_TOOL = 'mcp_linear_save_issue';

export const parseIssueDetail = oncePerCall((call) => asLinearIssue(mcpStructured(call)));
export const isLinearIssueCardCall = makeCardDetector(new Set([GET_TOOL, SAVE_TOOL]), parseIssueDetail);

/** Returns the issues as they came. Each record is read only when its row is drawn. */
export const parseResult = oncePerCall((call) => {
  const { issues, hasNextPage } = mcpStructured(call) ?? {};
  if (!Array.isArray(issues) || !issues.every(isIssueRecord)) return null;
  return { issues, hasNextPage: hasNextPage === true };
});
export const isLinearListIssuesCall = makeCardDetector(LIST_TOOL, parseResult);

/** Returns the issues of all calls, each once. */
export const listedIssues = (calls: readonly ToolCallInfo[]) =>
  dedupeById(calls.flatMap((call) => parseResult(call)?.issues ?? []));
