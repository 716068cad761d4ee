/*
 * Checks that `editObstacle` allows only texts that survive the way to plain text and back, and
 * names the reason for the others.
 */
import { formOf, inForm, plainTextOf } from '@vorn/client-core/text/text-form';
import { expect, test } from 'vitest';
import { editObstacle } from './edit-obstacle';

const whole = {
  lineTruncated: false,
  byteCappedAt: null,
  nextByteOffset: null,
};

test.each([
  ['', null],
  ['a\nb\n', null],
  ['\ufeffa\r\nb\r\n', null],
  ['a\rb', 'bare-cr'],
  ['a\r\r\nb\n', 'bare-cr'],
  ['a\r\nb\n', 'mixed'],
  ['\na\r\n', 'mixed'],
  ['caf\ufffd', 'not-utf8'],
])('%j is edited and comes back as it was, or is not edited: %s', (content, obstacle) => {
  expect(editObstacle({ ...whole, content })).toBe(obstacle);
  const text = plainTextOf(content);
  // Holds for refused texts too, since they are still shown.
  expect(text).not.toMatch(/[\r\ufeff]/);
  if (obstacle === null) expect(inForm(text, formOf(content))).toBe(content);
});

// Each case sets one field alone, so any of the three signs must be enough by itself.
test.each([{ nextByteOffset: 9 }, { byteCappedAt: 8 }, { lineTruncated: true }])('%j is a part of a file', (cut) => {
  expect(editObstacle({ ...whole, content: 'a', ...cut })).toBe('too-long');
});
