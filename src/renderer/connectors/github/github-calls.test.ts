/*
 * Checks the header texts, the reported reasons and the card detection of pull request calls as
 * plain functions, without drawing a card. Calls are put together from small fragments: a tool
 * with its arguments, then a status, a result or a structured answer spread over it.
 * `connectorCall` turns such a fragment into a call, and the functions under test read that.
 */
import { expect, test } from 'vitest';
import { connectorCall } from '../sample-calls';
import { isGitHubGetPRCall, isGitHubListPRsCall, prListError } from './github-calls';
import { prHeader } from './github-get-pr-card';
import { prListHeader } from './github-list-prs-card';

/**
 * Holds just the three fields that `PRListSchema` asks for, so an item that lacks one of them is
 * no longer a list entry.
 */
const pr = (number: number) => ({ number, title: 'Tides', html_url: `https://example.com/${number}` });
const list = { tool: 'mcp_github_list_pull_requests', args: { owner: 'harbour', repo: 'map' } };
const search = { tool: 'mcp_github_search_pull_requests', args: { query: 'tides' } };
/**
 * Without numbers this is an empty list, which still counts as an answer: the header says "0 PRs",
 * not that loading failed.
 */
const found = (...numbers: number[]) => ({ structured: { items: numbers.map(pr) } });
const running = { status: 'running' as const };
const refused = (why: string) => ({ result: `MCP tool reported error: ${why}` });

// In the row with `found(1)` and `found(2, 1)` three items come back, but pull request 1 is in
// both answers and counts once, hence "2 PRs".
test.each([
  ['Loading harbour/map', [{ ...list, ...running }]],
  ['2 PRs (harbour/map)', [{ ...list, ...found(1, 2) }]],
  ['0 PRs (pull requests)', [{ ...list, args: { owner: 'harbour', repo: 3 }, ...found() }]],
  ['1 PR (search: tides)', [{ ...search, ...found(1) }]],
  ['1 PR (search)', [{ ...search, args: { query: '' }, ...found(1) }]],
  [
    '2 PRs (2 queries)',
    [
      { ...search, ...found(1) },
      { ...list, ...found(2, 1) },
    ],
  ],
  [
    '1 PR (2 queries)',
    [
      { ...search, ...refused('No.') },
      { ...list, ...found(1) },
    ],
  ],
  [
    'Loading pull requests (2 queries)',
    [
      { ...list, isError: true },
      { ...list, ...running },
    ],
  ],
  [
    'Load PRs failed',
    [
      { ...list, isError: true },
      { ...list, ...refused('No.') },
    ],
  ],
])('"%s" stands over %j', (header, calls) => {
  const tcs = calls.map(connectorCall);
  // Running and failed calls have no list to parse and must be detected all the same, or their
  // card would vanish.
  expect(tcs.every(isGitHubListPRsCall)).toBe(true);
  expect(prListHeader(tcs)).toBe(header);
});

test('the first reason is told once all calls have failed', () => {
  const errorOf = (...calls: Parameters<typeof connectorCall>[0][]) => prListError(calls.map(connectorCall));
  // The first call failed without giving a reason, so the search for one goes on to the second
  // call and stops there.
  expect(errorOf({ ...list, isError: true }, { ...list, ...refused('No.') }, { ...list, ...refused('Never.') })).toBe(
    'No.',
  );
  expect(errorOf({ ...list, ...refused('No.') }, { ...list, ...found() })).toBeNull();
  expect(errorOf({ ...list, isError: true })).toBeNull();
});

const read = { tool: 'mcp_github_pull_request_read', args: { method: 'get', pullNumber: 7 } };

// The arguments ask for number 7 and the answer holds number 8: the header goes by the answer once
// there is one.
test.each([
  ['Loading PR #7', { ...read, ...running }],
  ['Loading pull request', { ...read, args: {}, ...running }],
  ['Loaded PR #8', { ...read, structured: { ...pr(8), state: 'open', merged: false } }],
  ['Load PR failed', { ...read, isError: true }],
  ['Load PR failed', { ...read, ...refused('No.') }],
])('"%s" stands over %j', (header, call) => {
  expect(isGitHubGetPRCall(connectorCall(call))).toBe(true);
  expect(prHeader(connectorCall(call))).toBe(header);
});

test('other calls and other answers get no card', () => {
  expect(isGitHubGetPRCall(connectorCall({ ...read, args: { method: 'get_files' }, ...running }))).toBe(false);
  // `pr(8)` has neither `state` nor `merged`, which the row "Loaded PR #8" adds.
  expect(isGitHubGetPRCall(connectorCall({ ...read, structured: pr(8) }))).toBe(false);
  expect(isGitHubListPRsCall(connectorCall({ ...read, ...running }))).toBe(false);
  // One item without title and address spoils the whole list, because the schema checks the array
  // as one value.
  for (const structured of [undefined, {}, { items: [pr(1), { number: 2 }] }])
    expect(isGitHubListPRsCall(connectorCall({ ...list, structured }))).toBe(false);
});
