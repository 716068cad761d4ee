/*
 * Holds the limits of the log buffer and the text of logged values to exact results: which lines
 * go first, where a long line is cut, and what errors, cycles and missing values turn into.
 */
import { expect, test } from 'vitest';
import { formatArgs, LineBuffer } from './log-lines';

test('the newest lines are kept, each with its time', () => {
  const buffer = new LineBuffer(2);
  for (const line of ['one', 'two', 'three']) buffer.push(line);
  expect(buffer.snapshot()).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+Z two\n[^ ]+Z three$/);
});

test('a long line is cut between words, so that no half of a token stays', () => {
  const buffer = new LineBuffer();
  // 999 times four characters, a space and a million letters make 1003997. The first 4000
  // characters end in three letters of the token, so the cut falls back to the space before it.
  buffer.push(`${'row '.repeat(999)} ${'t'.repeat(1e6)}`);
  expect(buffer.snapshot()).toMatch(/Z (row ){999} … \(1003997 characters\)$/);
});

test('many long lines take the place of more than as many old ones', () => {
  const buffer = new LineBuffer();
  // With its time a line has about 3630 characters, too short to be cut. The limit of a million
  // for all lines together therefore leaves about 275, long before the limit of 5000 lines
  // matters.
  for (let count = 0; count < 1000; count++) buffer.push(`${count} ${'row '.repeat(900)}`);
  const lines = buffer.snapshot().split('\n');
  expect(lines.length).toBeGreaterThan(250);
  expect(lines.length).toBeLessThan(300);
  expect(lines.at(-1)).toMatch(/Z 999 row/);
});

/**
 * JSON refuses both this cycle and the big integer, which takes them to the `String` fallback.
 */
const cycle: Record<string, unknown> = {};
cycle.self = cycle;
/**
 * A fixed stack keeps the expected text independent of where the test runs.
 */
const error = Object.assign(new TypeError('bad'), { stack: 'at a' });

test.each([
  [['a  b', 'c'], 'a  b c'],
  [['failed:', error], 'failed: TypeError: bad\nat a'],
  [[{ a: [1, null] }, undefined, 5n, cycle], '{"a":[1,null]}  5 [object Object]'],
])('logged values become text (%#)', (values, text) => {
  expect(formatArgs(values)).toBe(text);
});
