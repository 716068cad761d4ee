/*
 * Checks how the text of a finished call becomes an error for people, and that unusual text costs
 * little time. Calls come from `connectorCall`, so each row only has to name the result.
 */
import { expect, test } from 'vitest';
import { cpuTime } from '../../../tests/cpu-time';
import { mcpReportedError } from './reported-error';
import { connectorCall } from './sample-calls';

const tool = 'mcp_github_pull_request_read';
const request = 'failed to get pull request: GET https://api.example.com/repos/a/b/pulls/9?x=1:';

test.each([
  {
    result: `MCP tool reported error: ${request} 404 Not Found []`,
    error: 'Failed to get pull request: 404 Not Found (it may not exist, or you may lack access).',
  },
  {
    result: `MCP tool reported error: ${request} 500 Internal Server Error`,
    error: 'Failed to get pull request: 500 Internal Server Error.',
  },
  {
    result: 'MCP tool reported error: : POST http://a.example: 403 Forbidden',
    error: 'Request failed: 403 Forbidden (missing permission, or rate limited).',
  },
  {
    result: 'MCP tool reported error: no\nsearch: get https://a.example: 404 Not Found []',
    error: 'no\nsearch: get https://a.example: 404 Not Found',
  },
  { result: 'MCP tool reported error:', error: 'Tool reported an error.' },
  { result: `Unknown connector tool '${tool}'.\nKnown are: …`, error: `Unknown connector tool '${tool}'.` },
  { result: `Invalid arguments for ${tool}: no owner `, error: `Invalid arguments for ${tool}: no owner` },
  { result: "Unknown connector tool 'mcp_github_other'.", error: null },
  { result: 'It says: MCP tool reported error: none', error: null },
  { result: null, error: null },
])('$result reads: $error', ({ result, error }) => {
  expect(mcpReportedError(connectorCall({ tool, result }))).toBe(error);
  // The same text counts for nothing while the call is running.
  expect(mcpReportedError(connectorCall({ tool, result, status: 'running' }))).toBeNull();
});

test.each([': ', ' ', '[', ': GET https://a.example:', ': A', ': GET http://a: 404 a'])(
  'a megabyte of "%s" takes no time',
  (piece) => {
    // The "!" can't be part of a status text, so the pattern has to fail after all its attempts.
    // It also keeps trailing spaces from being trimmed. `repeat` drops the fraction of the count.
    const result = `MCP tool reported error: x${piece.repeat(1_000_000 / piece.length)}!`;
    const time = cpuTime(() => mcpReportedError(connectorCall({ tool, result })));
    expect(time).toBeLessThan(1000); // in quadratic time, 64 KB would take minutes
  },
);
