import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { dedupeById } from '../dedupe-by-id';
import { oncePerCall } from '../once-per-call';
import { asLinearIssue, isIssueRecord } from './issue-detail';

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
