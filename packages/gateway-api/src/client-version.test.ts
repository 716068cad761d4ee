/*
 * Checks how versions are read and compared. A version that can't be read gives null, and null on
 * either side means "not below".
 */
import { expect, test } from 'vitest';
import { isClientBelowMin, parseStrictSemver } from './client-version';

test.each([
  ['1.2.3', [1, 2, 3]],
  ['01.2.3+0a1b2c3-x', [1, 2, 3]],
  ['1.2.3-beta', null],
  ['1.2.3-beta+abc', null],
  ['1.2', null],
  ['1.2.3.4', null],
  ['v1.2.3', null],
  ['', null],
])('the version %j reads as %j', (text, parts) => {
  expect(parseStrictSemver(text)).toEqual(parts);
});

// The first difference decides: against 1.3.9999 the minor numbers give 4 - 3 = 1, so the patch
// numbers don't count.
test.each([
  { minimum: '1.4.180', below: true },
  { minimum: '1.5.0', below: true },
  { minimum: '2.0.0', below: true },
  { minimum: '1.4.179', below: false },
  { minimum: '1.3.9999', below: false },
  { minimum: '0.9.999', below: false },
  { minimum: '1.5.0-beta', below: false },
  { minimum: '1.5', below: false },
  { minimum: '', below: false },
  { minimum: null, below: false },
])('1.4.179 is below $minimum: $below', ({ minimum, below }) => {
  expect(isClientBelowMin('1.4.179+0a1b2c3', minimum)).toBe(below);
});
