/*
 * Checks the small helpers behind tool rows: durations, connector names, and the unpacking of
 * wrapped calls. Many rows hold malformed input, which has to yield null, zero or an empty object
 * instead of an exception.
 */
import { expect, test } from 'vitest';
import { callArgs, displayServer, parseMcpCall, parseSearchTools } from './connector-calls';
import { elapsedSeconds, formatDuration } from './durations';
import { jobCommand } from './job-command';

// Units that are zero are left out, and a negative duration reads as zero. The 60.1 row needs
// rounding, since subtracting 60 in floating point leaves slightly more than 0.1.
test.each([
  [3661, '1 hour, 1 minute, 1 second'],
  [90, '1 minute, 30 seconds'],
  [86_400, '1 day'],
  [0.5, '0.5 seconds'],
  [60.1, '1 minute, 0.1 seconds'],
  [0, '0 seconds'],
  [-5, '0 seconds'],
])('%d s is "%s"', (seconds, text) => expect(formatDuration(seconds)).toBe(text));

// A completion before the dispatch gives 0, while a missing or unreadable time gives null.
test.each([
  ['2026-03-01T10:00:00Z', '2026-03-01T10:00:02.600Z', 3],
  ['2026-03-01T10:00:05Z', '2026-03-01T10:00:00Z', 0],
  ['2026-03-01T10:00:00Z', null, null],
  ['soon', '2026-03-01T10:00:00Z', null],
])('from %s to %s it took %s s', (dispatchedAt, completedAt, seconds) =>
  expect(elapsedSeconds({ dispatchedAt, completedAt })).toBe(seconds),
);

// The name "constructor" would find an inherited member if names were looked up carelessly in a
// plain object.
test.each([
  ['github', 'GitHub'],
  ['google-drive', 'Google'],
  ['magic-patterns', 'Magic patterns'],
  ['constructor', 'Constructor'],
])('the connector %s is called %s', (slug, name) => expect(displayServer(slug)).toBe(name));

// The server's name ends at the first underscore after the prefix, so the tool's name may contain
// more of them.
test.each([
  [
    { name: 'mcp_github_pull_request_read', args: {} },
    { server: 'github', tool: 'pull_request_read' },
  ],
  [
    { name: 'call_tool', args: { tool_name: 'mcp_google-mcp_search' } },
    { server: 'google-mcp', tool: 'search' },
  ],
  [{ name: 'call_tool', args: { tool_name: 7 } }, null],
  [{ name: 'read_file', args: { tool_name: 'mcp_x_y' } }, null],
  [{ name: 'MCP_x_y', args: {} }, null],
])('%j is the connector call %j', (call, parsed) => expect(parseMcpCall(call)).toEqual(parsed));

test('arguments of other types than expected count as missing', () => {
  expect(callArgs({ args: { args: 'ls' } })).toEqual({});
  expect(jobCommand({ args: { args: { command: ['ls'] } } })).toBeNull();
  expect(parseSearchTools({ name: 'search_tools', args: { capability_name: '' } })).toBeNull();
});
