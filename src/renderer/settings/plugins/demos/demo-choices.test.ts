/*
 * Checks how the pictures choose tool names and landscapes. Names matter only by their length
 * here, so the tests build them from lengths and compare lengths again.
 */
import { expect, test } from 'vitest';
import { pickRandomTools, pickTools } from './demo-tools';
import { backgroundForSlug, backgroundPositionFor } from './landscapes';

/**
 * Gives each name its own letter: named(3, 2) makes "aaa" and "bb".
 */
const named = (...lengths: number[]) => lengths.map((length, i) => String.fromCharCode(97 + i).repeat(length));

test.each([
  ['the nearest to each length', [13, 19, 6], [13, 19, 6]],
  ['in the order of the lengths', [6, 19, 13, 40], [13, 19, 6]],
  ['the first of equally near ones', [12, 14, 21, 19], [12, 21, 14]],
  ['as many as there are', [28, 29], [28]],
  ['none of none', [], []],
])('a picture names %s', (_, lengths, expected) => {
  expect(pickTools(named(...lengths)).map((name) => name.length)).toEqual(expected);
});

test('a picture of a server names any four of its tools, the longest first', () => {
  const names = named(3, 9, 4, 8, 5, 7, 6);
  // A constant 0 swaps each place with the first one, which brings the lengths 9, 4, 8 and 5 to
  // the front before sorting.
  const first = pickRandomTools(names, () => 0);
  // Here each place is swapped with itself, so the first four stay: 3, 9, 4 and 8.
  const last = pickRandomTools(names, () => 0.999);
  expect(first.map((name) => name.length)).toEqual([9, 8, 5, 4]);
  expect(last.map((name) => name.length)).toEqual([9, 8, 4, 3]);
  expect(pickRandomTools(['moor'])).toEqual(['moor']);
});

test.each([
  ['google', 'hill', 'center top'],
  ['linear', 'open-road', 'center 45%'],
  ['slack', 'mountain', 'center 75%'],
  ['notion', 'plains', 'center 35%'],
])('%s has its own landscape', (slug, landscape, position) => {
  const background = backgroundForSlug(slug);
  expect(background).toContain(`landscape-${landscape}`);
  expect(backgroundPositionFor(background)).toBe(position);
});
