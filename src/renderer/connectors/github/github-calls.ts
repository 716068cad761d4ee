import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/feed/tool-call-state';
import { z } from '@vorn/gateway-api/z';
import { normalize, type PullRequest } from '../../references/pull-request';
import { callArgs, callToolName, mcpStructured } from '../../tools/connector-calls';
import { makeCardDetector } from '../card-detector';
import { dedupeById } from '../dedupe-by-id';
import { oncePerCall } from '../once-per-call';
import { hasMcpReportedError, mcpReportedError } from '../reported-error';
import { asPRDetail } from './pull-request-detail';

export const hasFailed = (call: ToolCallInfo) => isToolError(call) || hasMcpReportedError(call);

// Lists and searches

const LIST_TOOL = 'mcp_github_list_pull_requests';
export const SEARCH_TOOL = 'mcp_github_search_pull_requests';

const PRListSchema = z.object({
  items: z.array(z.looseObject({ number: z.number(), title: z.string(), html_url: z.string() })),
});

/** Null when the result is no list of pull requests. */
const parsePRList = oncePerCall((call): PullRequest[] | null => {
  const list = PRListSchema.safeParse(mcpStructured(call));
  return list.success ? list.data.items.map(normalize) : null;
});

export const isGitHubListPRsCall = makeCardDetector(
  new Set([LIST_TOOL, SEARCH_TOOL]),
  parsePRList,
  hasMcpReportedError,
);

export const listedPRs = (calls: readonly ToolCallInfo[]) =>
  dedupeById(calls.flatMap((call) => parsePRList(call) ?? []));

/** What GitHub says of calls that have all failed. */
export const prListError = (calls: readonly ToolCallInfo[]) =>
  calls.every(hasFailed) ? (calls.map(mcpReportedError).find((error) => error !== null) ?? null) : null;

// One pull request

/** The tool also reads a pull request's files, reviews and more. */
const isPRDetailTool = (call: ToolCallInfo) =>
  callToolName(call) === 'mcp_github_pull_request_read' && (callArgs(call).method ?? 'get') === 'get';

/** Null when the result is no pull request. */
export const parsePRDetail = oncePerCall((call) => asPRDetail(mcpStructured(call)));

export const isGitHubGetPRCall = makeCardDetector(isPRDetailTool, parsePRDetail, hasMcpReportedError);
