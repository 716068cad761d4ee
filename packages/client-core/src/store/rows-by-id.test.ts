/*
 * Checks that changed rows leave the earlier object intact, and that a change without effect
 * returns the same object.
 */
import { expect, test } from 'vitest';
import { RowsById } from './rows-by-id';

const row = (id: string, version = 1) => ({ id, version });
/**
 * Sorted because `values` promises no order.
 */
const versions = (rows: RowsById<ReturnType<typeof row>>) =>
  rows
    .values()
    .map(({ id, version }) => id + version)
    .sort();

test('a change makes new rows and leaves the earlier ones alone', () => {
  const first = new RowsById<ReturnType<typeof row>>().with(['1-ab', '2-ab', '3-cd'].map((id) => row(id)));
  // '1-ab' and '2-ab' share a part, so this also shows that the part is copied before it is
  // changed.
  const second = first.with([row('1-ab', 2), row('4-ef')]).without('3-cd');
  expect(versions(second)).toEqual(['1-ab2', '2-ab1', '4-ef1']);
  expect(versions(first)).toEqual(['1-ab1', '2-ab1', '3-cd1']);
  expect([second.get('1-ab')?.version, second.get('3-cd')]).toEqual([2, undefined]);
  expect(first.with([row('1-ab')])).toBe(first);
  expect(first.without('4-ef')).toBe(first);
});
