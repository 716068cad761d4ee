/*
 * Checks that only own members are followed, so `constructor` leads nowhere, and that an empty
 * path returns the root.
 */
import { expect, test } from 'vitest';
import { walkPath } from './walk-path';

test.each([
  [['a', '1', 'b'], 7],
  [[], { a: [null, { b: 7 }] }],
  [['a', '0', 'b'], undefined],
  [['a', '1', 'b', 'c'], undefined],
  [['constructor', 'name'], undefined],
])('%j leads to %j', (keys, value) => {
  expect(walkPath({ a: [null, { b: 7 }] }, keys)).toEqual(value);
});
