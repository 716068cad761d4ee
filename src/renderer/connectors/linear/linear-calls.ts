import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { allError, anyRunning, isToolError, isToolRunning } from '@vorn/client-core/feed/tool-call-state';
import { counted } from '@vorn/client-core/text/counted';
import { callArgs, callToolName, mcpStructured } from '../../tools/connector-calls';
import { firstText } from '../../tools/first-text';
import { makeCardDetector } from '../card-detector';
import { dedupeById } from '../dedupe-by-id';
import { oncePerCall } from '../once-per-call';
import { asLinearIssue, isIssueRecord } from './issue-detail';

const LIST_TOOL = 'mcp_linear_list_issues';
const GET_TOOL = 'mcp_linear_get_issue';
const SAVE_TOOL = 'mcp_linear_save_issue';

export const parseIssueDetail = oncePerCall((call) => asLinearIssue(mcpStructured(call)));
export const isLinearIssueCardCall = makeCardDetector(new Set([GET_TOOL, SAVE_TOOL]), parseIssueDetail);

/** Returns the issues as they came. Each record is read only when its row is drawn. */
export const parseResult = oncePerCall((call) => {
  const { issues, hasNextPage } = mcpStructured(call) ?? {};
  if (!Array.isArray(issues) || !issues.every(isIssueRecord)) return null;
  return { issues, hasNextPage: hasNextPage === true };
});
export const isLinearListIssuesCall = makeCardDetector(LIST_TOOL, parseResult);

type IssueAction = 'get' | 'create' | 'update';

const ACTION_HEADERS: Record<IssueAction, { running: string; done: string; failed: string }> = {
  get: { running: 'Loading', done: 'Loaded', failed: 'Issue failed' },
  create: { running: 'Creating', done: 'Created', failed: 'Create failed' },
  update: { running: 'Updating', done: 'Updated', failed: 'Update failed' },
};

function actionFor(call: ToolCallInfo): IssueAction {
  if (callToolName(call) !== SAVE_TOOL) return 'get';
  return firstText(callArgs(call).id) ? 'update' : 'create';
}

/** Returns a header like "Updated MAP-17". */
export function issueHeader(call: ToolCallInfo): string {
  const { running, done, failed } = ACTION_HEADERS[actionFor(call)];
  if (isToolError(call)) return failed;
  const name = firstText(parseIssueDetail(call)?.id, callArgs(call).id) ?? 'issue';
  return `${isToolRunning(call) ? running : done} ${name}`;
}

/** Returns what the agent asked for, as in "team: Map, limit 20". */
function summarize({ team, project, assignee, status, query, limit }: ToolCallInfo['args']): string {
  const filters = Object.entries({ team, project, assignee, status }).flatMap(([name, value]) =>
    typeof value === 'string' ? [`${name}: ${value}`] : [],
  );
  if (firstText(query)) filters.push(`"${query}"`);
  if (typeof limit === 'number') filters.push(`limit ${limit}`);
  return filters.join(', ') || 'all issues';
}

/** Returns the issues of all calls, each once. */
export const listedIssues = (calls: readonly ToolCallInfo[]) =>
  dedupeById(calls.flatMap((call) => parseResult(call)?.issues ?? []));

/** Returns a header like "Listed 25+ issues (team: Map)". */
export function issueListHeader(calls: readonly ToolCallInfo[], issues = listedIssues(calls)): string {
  const [first] = calls;
  const asked = calls.length === 1 && first ? summarize(callArgs(first)) : `${calls.length} queries`;
  if (anyRunning(calls)) return `Listing issues (${asked})`;
  if (allError(calls)) return 'List failed';
  const more = calls.some((call) => parseResult(call)?.hasNextPage) ? '+' : '';
  return `Listed ${counted(issues.length, 'issue').replace(' ', `${more} `)} (${asked})`;
}
