/*
 * Checks how answers from GitHub are read and which words and boxes the cards make of them. Raw
 * records go straight into asPRDetail, while the headers, the errors and the detectors get calls
 * built by connectorCall. The small call fragments in the middle are spread together in the
 * tables, so one change to them reaches many cases.
 */
import { expect, test } from 'vitest';
import { prStateKind } from '../../references/pull-request';
import { connectorCall } from '../sample-calls';
import { boxKinds } from './diff-boxes';
import { asPRDetail, isGitHubGetPRCall, isGitHubListPRsCall, prListError } from './github-answers';
import { prHeader } from './github-get-pr-card';
import { prListHeader } from './github-list-prs-card';

const record = { number: 9, title: 'Tides', html_url: 'https://example.com/9', state: 'open', merged: false };

// A queue state counts only while the pull request is open, and merged wins over both draft and
// closed.
test.each([
  ['queued', { mergeable_state: 'queued' }],
  ['closed', { mergeable_state: 'queued', state: 'closed' }],
  ['merged', { draft: true, merged: true, state: 'closed' }],
])('a pull request is %s: %j', (kind, more) => {
  const pr = asPRDetail({ ...record, ...more });
  expect(pr && prStateKind(pr)).toBe(kind);
});

test('only a whole pull request is one', () => {
  // Each required field is set to null in turn; the second argument of expect names the field that
  // failed.
  for (const name of Object.keys(record)) expect(asPRDetail({ ...record, [name]: null }), name).toBeNull();
  for (const nothing of [null, 'pr', [], {}]) expect(asPRDetail(nothing)).toBeNull();
});

test('what else is known is shown, and what has another type is left out', () => {
  const odd = {
    ...record,
    base: 'main',
    head: { ref: 'tides' },
    merged_by: { login: 'robin' },
    commits: '3',
    requested_reviewers: ['noor', { login: 'ida' }, null],
    checkRuns: { success: 3 },
    recentComments: [{ author: 7, body: 'Hello', createdAt: {} }, null, 'comment'],
    reviewThreads: [{ path: 'a.ts', hunk: [{ text: 'x', sign: '~' }, 5] }],
    reviews: { length: 2 },
  };
  // A wrong type costs only the value it stands in: the comment with the author 7 keeps its body,
  // while list entries that are no records are dropped. The check runs go as a whole, because
  // their total is missing.
  expect(asPRDetail(odd)).toMatchObject({
    base: null,
    head: 'tides',
    mergedBy: null,
    commits: null,
    reviewers: ['noor'],
    checkRuns: null,
    recentComments: [{ author: null, avatarUrl: null, body: 'Hello', createdAt: null, url: null }],
    reviewThreads: [{ path: 'a.ts', line: null, comments: [], hunk: [{ sign: ' ', n: null, text: 'x' }] }],
    reviews: [],
  });
});

// For 1 and 1, both sides round 2.5 up to 3; that is one box too many, and in a tie the added side
// gives it up, leaving 2 and 3. For 100 and 1, the shares are 5 and 0, the smaller is raised to 1,
// and the larger drops to 4.
test.each([
  [1, 1, '++---'],
  [2, 1, '+++--'],
  [3, 1, '++++-'],
  [100, 1, '++++-'],
  [1, 100, '+----'],
  [10, null, '+++++'],
  [0, 0, '·····'],
  [-4, 0, '·····'],
])('%s added and %s removed lines are drawn as %s', (additions, deletions, boxes) => {
  const signs = { add: '+', del: '-', neutral: '·' };
  expect(
    boxKinds(additions, deletions)
      .map((kind) => signs[kind])
      .join(''),
  ).toBe(boxes);
});

/**
 * Enough for an entry of a list, but without `state` and `merged` it is too little for asPRDetail.
 */
const pr = (number: number) => ({ number, title: 'Tides', html_url: `https://example.com/${number}` });
const list = { tool: 'mcp_github_list_pull_requests', args: { owner: 'harbour', repo: 'map' } };
const search = { tool: 'mcp_github_search_pull_requests', args: { query: 'tides' } };
const found = (...numbers: number[]) => ({ structured: { items: numbers.map(pr) } });
const running = { status: 'running' as const };
/**
 * Such a call isn't marked as failed; only the text of its result says so.
 */
const refused = (why: string) => ({ result: `MCP tool reported error: ${why}` });

// Pull request 1 is found by two queries and counted once. A failed query goes unmentioned beside
// one that succeeded, and a running one keeps the header at "Loading" even if another has failed.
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
  // The detector has to accept running and failed calls too, or they would never get the headers
  // tested here.
  expect(tcs.every(isGitHubListPRsCall)).toBe(true);
  expect(prListHeader(tcs)).toBe(header);
});

test('the first reason is told once all calls have failed', () => {
  const errorOf = (...calls: Parameters<typeof connectorCall>[0][]) => prListError(calls.map(connectorCall));
  // The first call failed without giving a reason, so it is passed over and the second one's text
  // is told.
  expect(errorOf({ ...list, isError: true }, { ...list, ...refused('No.') }, { ...list, ...refused('Never.') })).toBe(
    'No.',
  );
  expect(errorOf({ ...list, ...refused('No.') }, { ...list, ...found() })).toBeNull();
  expect(errorOf({ ...list, isError: true })).toBeNull();
});

const read = { tool: 'mcp_github_pull_request_read', args: { method: 'get', pullNumber: 7 } };

// Without a `method` the call still counts as reading the pull request itself. Once there is an
// answer, its number 8 replaces the 7 that was asked for.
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
  expect(isGitHubGetPRCall(connectorCall({ ...read, structured: pr(8) }))).toBe(false);
  expect(isGitHubListPRsCall(connectorCall({ ...read, ...running }))).toBe(false);
  // One incomplete entry is enough to turn down the whole list.
  for (const structured of [undefined, {}, { items: [pr(1), { number: 2 }] }])
    expect(isGitHubListPRsCall(connectorCall({ ...list, structured }))).toBe(false);
});
