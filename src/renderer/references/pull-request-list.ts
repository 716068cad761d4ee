import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { z } from '@vorn/gateway-api/z';
import { callToolName, mcpStructured } from '../tools/connector-calls';
import { normalize, type PullRequest } from './pull-request';

const PR_LIST_TOOLS: ReadonlySet<string> = new Set([
  'mcp_github_list_pull_requests',
  'mcp_github_search_pull_requests',
]);

/** The tool that listed pull requests; null for a call that did something else. */
export function prListToolName(call: Pick<ToolCallInfo, 'name' | 'args'>): string | null {
  const name = callToolName(call);
  return name !== null && PR_LIST_TOOLS.has(name) ? name : null;
}

const PRListSchema = z.object({
  items: z.array(z.looseObject({ number: z.number(), title: z.string(), html_url: z.string() })),
});

/** Null when the result is no list of pull requests. */
export function parsePRList(call: Pick<ToolCallInfo, 'resultMetadata'>): PullRequest[] | null {
  const list = PRListSchema.safeParse(mcpStructured(call));
  return list.success ? list.data.items.map(normalize) : null;
}
