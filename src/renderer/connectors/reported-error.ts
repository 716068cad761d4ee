import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { callToolName } from '../tools/connector-calls';
import { oncePerCall } from './once-per-call';

// A tool of a connected service can fail within a call that succeeds: its result then says what went wrong.

const REPORTED_PREFIX = 'MCP tool reported error:';
/** How an error begins if the call never reached the tool. The tool's name follows. */
const DISPATCH_PREFIXES = ['Invalid arguments for ', "Unknown connector tool '"];

const STATUS_HINTS: ReadonlyMap<string, string> = new Map([
  ['401', 'the connection may have expired — reconnect it in Integrations'],
  ['403', 'missing permission, or rate limited'],
  ['404', 'it may not exist, or you may lack access'],
  ['422', 'the request was rejected as invalid'],
  ['429', 'rate limited — try again shortly'],
]);

/** Matches an error like "failed to get it: GET https://…: 404 Not Found". */
const REQUEST_ERROR_RE = /^(.*?):\s*[A-Z]+\s+https?:\/\/\S+:\s*(\d{3})\s+([A-Za-z][A-Za-z .'-]*)$/s;

/** What went wrong, in words for people; null for a call that has no such result. */
export const mcpReportedError = oncePerCall((call: ToolCallInfo): string | null => {
  const { status, result } = call;
  if (status !== 'completed' || !result) return null;
  if (result.startsWith(REPORTED_PREFIX)) {
    const reported = result.slice(REPORTED_PREFIX.length).trim();
    return reported ? humanizeReportedError(reported) : 'Tool reported an error.';
  }
  const tool = callToolName(call);
  const isRefused = tool !== null && DISPATCH_PREFIXES.some((prefix) => result.startsWith(prefix + tool));
  return isRefused ? (result.split('\n', 1)[0] ?? '').trim() : null;
});

export const hasMcpReportedError = (call: ToolCallInfo) => mcpReportedError(call) !== null;

/** Leaves out the request's method and address. */
function humanizeReportedError(text: string): string {
  const cleaned = text.endsWith('[]') ? text.slice(0, -2).trim() : text;
  const [, action, status = '', statusText = ''] = REQUEST_ERROR_RE.exec(cleaned) ?? [];
  if (action === undefined) return cleaned;
  const lead = action.trim() || 'Request failed';
  const hint = STATUS_HINTS.get(status);
  return `${lead.charAt(0).toUpperCase()}${lead.slice(1)}: ${status} ${statusText.trim()}${hint ? ` (${hint})` : ''}.`;
}
