import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { firstText } from './first-text';

// Tools of connected services are called by their own names, as "mcp_github_list_issues", or through the generic tool
// "call_tool", which carries the real name and arguments among its own.

type Call = Pick<ToolCallInfo, 'name' | 'args'>;

const CONNECTOR_TOOL_RE = /^mcp_([a-z0-9-]+)_(.+)$/;

const SERVER_NAMES: ReadonlyMap<string, string> = new Map([
  ['github', 'GitHub'],
  ['posthog', 'PostHog'],
  ['x', 'Twitter'],
  ['google', 'Google'],
]);

/** A connected service's name, from its slug. */
export function displayServer(slug: string): string {
  if (slug.startsWith('google-')) return 'Google';
  return SERVER_NAMES.get(slug) ?? slug.charAt(0).toUpperCase() + slug.slice(1).replaceAll('-', ' ');
}

/** The tool that a generic call asks for; null for every other call. */
export function callToolName({ name, args }: Call): string | null {
  return name === 'call_tool' ? firstText(args.tool_name) : null;
}

/** Returns the arguments of the tool that a generic call asks for. */
export function callArgs({ args: { args } }: Pick<Call, 'args'>): ToolCallInfo['args'] {
  return typeof args === 'object' && args !== null ? (args as ToolCallInfo['args']) : {};
}

/** Returns the service and the tool that a call names; null for a tool of no connected service. */
export function parseMcpCall(call: Call): { server: string; tool: string } | null {
  const [, server, tool] = CONNECTOR_TOOL_RE.exec(callToolName(call) ?? call.name) ?? [];
  return server && tool ? { server, tool } : null;
}

/** The record that a connected service returned. */
export function mcpStructured({
  resultMetadata,
}: Pick<ToolCallInfo, 'resultMetadata'>): Record<string, unknown> | null {
  return resultMetadata?.type === 'mcp_structured' ? resultMetadata.structured : null;
}

/** Returns the connector whose tools the agent has searched. */
export function parseSearchTools({ name, args }: Call): string | null {
  return name === 'search_tools' ? firstText(args.capability_name) : null;
}
