/*
 * Checks that a text counts as editable exactly when normalizing and then restoring its line
 * endings gives back the same characters.
 */
import { expect, test } from 'vitest';
import {
  breakLoneCarriageReturns,
  detectLineEnding,
  lineEndingObstacle,
  normalizeLineEndings,
  restoreLineEndings,
} from './line-endings';

test.each([
  ['a\r\nb', null],
  ['a\nb\n', null],
  ['ab', null],
  ['a\nb\r\n', 'mixed'],
  ['\r\n\n', 'mixed'],
  ['a\rb', 'bare-cr'],
  ['a\r\nb\r', 'bare-cr'],
])('%j can be edited, or says what is in the way', (text, obstacle) => {
  expect(lineEndingObstacle(text)).toBe(obstacle);
  // 'a\nb\r\n' counts as crlf, so its first line feed would return as '\r\n' and the round trip
  // would change the text.
  const isKept = restoreLineEndings(normalizeLineEndings(text), detectLineEnding(text)) === text;
  expect(isKept).toBe(obstacle === null);
});

test('a lone carriage return shows as the end of a line', () => {
  expect(breakLoneCarriageReturns('10%\r20%\r\ndone')).toBe('10%\n20%\r\ndone');
  expect(normalizeLineEndings('\r\r\n')).toBe('\n\n');
});
