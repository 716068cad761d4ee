/*
 * Follows groups of single letters through joins and splits, and compares their names from call to
 * call.
 */
import { expect, test } from 'vitest';
import { createKeptNames } from './kept-names';

test('a group keeps its name while any of its members is left, and no two share one', () => {
  const nameGroups = createKeptNames<string>();
  const nameOf = (...groups: string[]) => nameGroups(groups.map((group) => [...group]));
  const [ab, c] = nameOf('ab', 'c') as [number, number];
  expect(nameOf('xab', 'cd')).toEqual([ab, c]);
  expect(nameOf('b', 'yd')).toEqual([ab, c]);
  const [b, y, d] = nameOf('b', 'y', 'd'); // the first part of a divided group keeps the name
  expect([b, y]).toEqual([ab, c]);
  expect([ab, c]).not.toContain(d);
  // All three letters have names by now, and the first one, "b", decides.
  expect(nameOf('byd')).toEqual([ab]);
  expect([ab, c, d]).not.toContain(nameOf('z')[0]);
});
