import { expect, test } from 'vitest';
import { connectorCall } from '../sample-calls';
import { isLinearIssueCardCall, isLinearListIssuesCall } from './linear-calls';
import { issueHeader } from './linear-get-issue-card';
import { issueListHeader } from './linear-list-issues-card';

const issue = (id: string) => ({ id, title: 'Show closed trails' });
const get = { tool: 'mcp_linear_get_issue', args: { id: 'MAP-17' } };
const save = { tool: 'mcp_linear_save_issue' };
const list = { tool: 'mcp_linear_list_issues' };
const running = { status: 'running' as const };

test.each([
  [{ ...get, ...running }, 'Loading MAP-17'],
  [{ ...get, structured: issue('MAP-18') }, 'Loaded MAP-18'],
  [{ ...get, isError: true }, 'Issue failed'],
  [{ ...get, args: { id: 17 }, ...running }, 'Loading issue'],
  [{ ...save, ...running }, 'Creating issue'],
  [{ ...save, structured: issue('MAP-18') }, 'Created MAP-18'],
  [{ ...save, args: { id: '' }, isError: true }, 'Create failed'],
  [{ ...save, args: { id: 'MAP-17' }, ...running }, 'Updating MAP-17'],
])('what became of an issue: %j', (call, header) => {
  expect(isLinearIssueCardCall(connectorCall(call))).toBe(true);
  expect(issueHeader(connectorCall(call))).toBe(header);
});

const answer = (ids: string[], hasNextPage?: boolean) => ({ structured: { issues: ids.map(issue), hasNextPage } });

test.each([
  [[{ ...list, args: { team: 'Map', query: 'hut' }, ...running }], 'Listing issues (team: Map, "hut")'],
  [
    [{ ...list, args: { status: 'Todo', limit: 5, assignee: 3 }, ...answer([]) }],
    'Listed 0 issues (status: Todo, limit 5)',
  ],
  [[{ ...list, ...answer(['A-1'], true) }], 'Listed 1+ issue (all issues)'],
  [
    [
      { ...list, ...answer(['A-1', 'A-2']) },
      { ...list, ...answer(['A-2', 'A-3'], true) },
    ],
    'Listed 3+ issues (2 queries)',
  ],
  [
    [
      { ...list, ...answer(['A-1']) },
      { ...list, isError: true },
    ],
    'Listed 1 issue (2 queries)',
  ],
  [
    [
      { ...list, isError: true },
      { ...list, ...running },
    ],
    'Listing issues (2 queries)',
  ],
  [[{ ...list, isError: true }], 'List failed'],
])('what the agent looked through: %j', (calls, header) => {
  expect(calls.map(connectorCall).every(isLinearListIssuesCall)).toBe(true);
  expect(issueListHeader(calls.map(connectorCall))).toBe(header);
});

test('an answer without issues gets no card', () => {
  for (const structured of [undefined, {}, { issues: 'none' }, { issues: [{ id: 'A-1' }] }, { issues: [null] }])
    expect(isLinearListIssuesCall(connectorCall({ ...list, structured }))).toBe(false);
  for (const structured of [undefined, { id: 'A-1' }, { id: 1, title: 'Huts' }])
    expect(isLinearIssueCardCall(connectorCall({ ...get, structured }))).toBe(false);
});
