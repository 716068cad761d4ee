import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { sampleCall } from '../tools/sample-tool-scope';

interface ConnectorCall {
  /** The tool's full name, like "mcp_github_list_pull_requests". */
  tool: string;
  args?: Record<string, unknown>;
  status?: ToolCallInfo['status'];
  isError?: boolean;
  /** The service's answer. */
  structured?: Record<string, unknown>;
  result?: string | null;
}

/** Makes a call of a connected service's tool, for the gallery and tests. Without further options, it has succeeded. */
export function connectorCall({
  tool,
  args = {},
  status = 'completed',
  isError = false,
  structured,
  result = null,
}: ConnectorCall): ToolCallInfo {
  return sampleCall(
    'call_tool',
    { tool_name: tool, args },
    {
      status,
      isError,
      result,
      outcome: status === 'completed' ? (isError ? 'error' : 'success') : null,
      resultMetadata: structured && { type: 'mcp_structured', tool, structured, citation: null },
    },
  );
}
