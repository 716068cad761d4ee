/*
 * Checks how a loose record becomes a PRDetail, which state is derived from it, and how line
 * counts turn into five boxes. The first three tests spread extra or broken fields over one shared
 * record, which holds just the fields that asPRDetail insists on.
 */
import { expect, test } from 'vitest';
import { prStateKind } from '../../references/pull-request';
import { boxKinds } from './diff-boxes';
import { asPRDetail } from './pull-request-detail';

const record = { number: 9, title: 'Tides', html_url: 'https://example.com/9', state: 'open', merged: false };

// Fixes which fact wins when several hold: closed beats queued, and merged beats both draft and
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
  for (const name of Object.keys(record)) expect(asPRDetail({ ...record, [name]: null }), name).toBeNull();
  for (const nothing of [null, 'pr', [], {}]) expect(asPRDetail(nothing)).toBeNull();
});

test('what else is known is shown, and what has another type is left out', () => {
  // A wrong type costs only its own field or list entry, not the whole record. The string "3" is
  // not read as a number, and an unknown sign such as "~" becomes a space.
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

// The smaller side keeps a box however lopsided the counts are, and a negative count is drawn like
// zero.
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
