/*
 * Checks which version of a row survives a merge or an upsert, and that lists and rows keep their
 * identity when nothing is new. Rows are compared by time first and by data second, so the tests
 * vary both.
 */
import { expect, test } from 'vitest';
import { mergeByIdLWW, transitionSupersedes, upsertRowLWW } from './newest-row';

/**
 * `time` must be a single digit to give a valid date. `from` makes rows of the same time differ in
 * data.
 */
const row = (id: string, time: number, from = 'local') => ({ id, updatedAt: `2026-01-01T00:00:0${time}.000Z`, from });
const idOf = ({ id }: { id: string }) => id;

test('a fetched list brings what is newer and deletes nothing', () => {
  const local = [row('pushed', 1), row('newer', 3), row('older', 1), row('equal', 1), row('gone', 1)];
  const fetched = [row('equal', 1, 'fetched'), row('older', 2, 'fetched'), row('newer', 2, 'fetched')];
  // 'equal' comes from the fetched list because only a strictly later local row wins over
  // different data.
  const merged = mergeByIdLWW(local, fetched, idOf, ({ id }) => id !== 'gone');
  expect(merged.map(({ id, from }) => `${id} ${from}`)).toEqual([
    'pushed local',
    'equal fetched',
    'older fetched',
    'newer local',
  ]);
});

test('what says nothing new leaves the list and its rows as they are', () => {
  const rows = [row('a', 1), row('b', 1)];
  const same = [row('a', 1), row('b', 1)];
  expect(mergeByIdLWW(rows, same, idOf)).toBe(rows);
  expect(upsertRowLWW(rows, row('b', 1), idOf)).toBe(rows);
  expect(mergeByIdLWW(rows, [...same, row('c', 1)], idOf)[1]).toBe(rows[1]);
});

test('a list that moved on between two pages has the same row in both', () => {
  // The map of fetched rows keeps the first place of 'a' but its last value.
  const merged = mergeByIdLWW([], [row('a', 1), row('b', 1), row('a', 2)], idOf);
  expect(merged).toEqual([row('a', 2), row('b', 1)]);
});

test('an older version of a row changes nothing, and the list says so', () => {
  const rows = [row('a', 1), row('b', 2)];
  expect(upsertRowLWW(rows, row('b', 1), idOf)).toBe(rows);
  expect(upsertRowLWW(rows, row('a', 1, 'next'), idOf)).toEqual([row('a', 1, 'next'), rows[1]]);
  // An unknown id has no known row to compare with, so the row is appended.
  expect(upsertRowLWW(rows, row('c', 1), idOf)).toEqual([...rows, row('c', 1)]);
});

// The second case needs parsed times: as text, '01Z' sorts after '01.000Z'. A missing or
// unreadable last time gives way to any readable one here, while an unreadable new time never
// wins.
test.each([
  ['2026-01-01T00:00:01Z', '2026-01-01T00:00:00.999Z', true],
  ['2026-01-01T00:00:01Z', '2026-01-01T00:00:01.000Z', false],
  ['2026-01-01T00:00:01Z', null, true],
  ['2026-01-01T00:00:01Z', 'never', true],
  ['soon', '2026-01-01T00:00:01Z', false],
  ['soon', null, false],
])('a change at %s after one at %s: %s', (at, last, supersedes) => {
  expect(transitionSupersedes(at, last)).toBe(supersedes);
});
