/*
 * Checks how pushes, removals and snapshots combine when they arrive in an awkward order. Each
 * test compares the published lists, where an absent entry proves that nothing was announced, or
 * the current rows. A snapshot has two steps, `beginSeed` and the commit that it returns, and what
 * happens between them decides the outcome.
 */
import { expect, test } from 'vitest';
import { PushedRowCache } from './pushed-row-cache';

interface Row {
  id: string;
  at: string;
  scope: string;
  live: boolean;
}

/**
 * Versions are compared as text, so `at` should stay a single digit: '10' sorts before '9'.
 */
const row = (id: string, at = 1, live = true, scope = 'thread'): Row => ({ id, at: String(at), scope, live });

function createCache(options: { scoped?: boolean; ends?: boolean } = {}) {
  const published: string[] = [];
  const cache = new PushedRowCache<Row>({
    keyOf: ({ id }) => id,
    updatedAtOf: ({ at }) => at,
    ...(options.scoped && { scopeOf: ({ scope }) => scope }),
    ...(options.ends && { isLive: ({ live }) => live }),
    onRows: (rows) => published.push(rows.map(({ id, at }) => id + at).join(' ')),
  });
  return { cache, published };
}

test('a snapshot deletes what it does not name, but not what came after it was asked for', () => {
  const { cache, published } = createCache({ scoped: true });
  cache.push(row('old'));
  cache.push(row('elsewhere', 1, true, 'other thread'));
  // Two arrivals are counted by now. 'new' becomes the third and survives the commit, while 'old',
  // the first, is deleted for good.
  const commit = cache.beginSeed('thread');
  cache.push(row('new'));
  commit([row('fetched')]);
  cache.push(row('old', 2));
  expect(published.at(-1)).toBe('elsewhere1 new1 fetched1');
});

test('of two snapshots, the one asked for last holds', () => {
  const { cache } = createCache({ scoped: true });
  const commitFirst = cache.beginSeed('thread');
  const commitSecond = cache.beginSeed('thread');
  commitSecond([row('a', 2)]);
  // Its seed number 1 is below the committed 2, so the whole snapshot is ignored.
  commitFirst([row('b')]);
  expect(cache.current).toEqual([row('a', 2)]);
});

test('a row that ended comes back only in a newer version', () => {
  const { cache, published } = createCache({ ends: true });
  cache.push(row('a', 3));
  cache.push(row('a', 4, false));
  cache.push(row('a', 2));
  expect(cache.current).toEqual([]);
  // Only versions older than the ending are refused, so a live row with the same time 4 is let in.
  cache.push(row('a', 4));
  expect(published).toEqual(['a3', '', 'a4']);
});

test('the same row once more changes nothing, but counts as news', () => {
  const { cache, published } = createCache({ scoped: true });
  cache.push(row('a'));
  const commit = cache.beginSeed('thread');
  // This raises the arrival of 'a' from 1 to 2, past the snapshot's start at 1, so the empty
  // snapshot can't delete it.
  cache.push(row('a'));
  commit([]);
  expect(published).toEqual(['a1']);
});

test('an older version changes nothing, a removed row never returns, a late snapshot dies with the session', () => {
  const { cache, published } = createCache();
  cache.push(row('a', 2));
  cache.push(row('a', 1));
  cache.push(row('b', 2));
  cache.remove('a');
  cache.remove('a');
  cache.push(row('a', 3));
  const commit = cache.beginSeed();
  // Publishes the empty list, and raises the epoch so that the commit below does nothing.
  cache.reset();
  commit([row('c')]);
  expect(published).toEqual(['a2', 'a2 b2', 'b2', '']);
  expect(() => cache.beginSeed('thread')).toThrow('beginSeed(scope) requires the scopeOf option');
});
