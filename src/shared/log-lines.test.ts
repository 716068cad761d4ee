import { expect, test } from 'vitest';
import { formatArgs, LineBuffer } from './log-lines';

test('the newest lines are kept, each with its time', () => {
  const buffer = new LineBuffer(2);
  for (const line of ['one', 'two', 'three']) buffer.push(line);
  expect(buffer.snapshot()).toMatch(/^\d{4}-\d\d-\d\dT[\d:.]+Z two\n[^ ]+Z three$/);
});

test('a long line is cut between words, so that no half of a token stays', () => {
  const buffer = new LineBuffer();
  buffer.push(`${'row '.repeat(999)} ${'t'.repeat(1e6)}`);
  expect(buffer.snapshot()).toMatch(/Z (row ){999} … \(1003997 characters\)$/);
});

const cycle: Record<string, unknown> = {};
cycle.self = cycle;
const error = Object.assign(new TypeError('bad'), { stack: 'at a' });

test.each([
  [['a  b', 'c'], 'a  b c'],
  [['failed:', error], 'failed: TypeError: bad\nat a'],
  [[{ a: [1, null] }, undefined, 5n, cycle], '{"a":[1,null]}  5 [object Object]'],
])('logged values become text (%#)', (values, text) => {
  expect(formatArgs(values)).toBe(text);
});
