/*
 * Checks which part of a name decides, and that names which objects inherit, such as
 * "constructor", or an empty ending give no grammar.
 */
import { expect, test } from 'vitest';
import { grammarOf } from './grammar-of';

test.each([
  ['src/seats/hold.ts', 'ts'],
  ['HOLD.TS', 'ts'],
  ['hold.test.mts', 'mts'],
  ['hold.h', 'objective-cpp'],
  ['Makefile', 'makefile'],
  ['Gemfile', 'ruby'],
  ['seat.component.html', 'angular-html'],
  ['code.shell-script', 'shell'],
  ['code.objective-c', 'objective-c'],
  ['code.constructor', null],
  ['__proto__', null],
  ['seats.', null],
  ['', null],
])('%j has the grammar %j', (filename, grammar) => {
  expect(grammarOf(filename)).toBe(grammar);
});
