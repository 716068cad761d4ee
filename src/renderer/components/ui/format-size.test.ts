/*
 * Checks the texts for sizes around the steps of 1024, such as 1536 / 1024 = 1.5 KB.
 */
import { expect, test } from 'vitest';
import { formatBytes, formatSize } from './format-size';

test.each([
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [1024 * 1024, '1.0 MB'],
])('%i bytes read as %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text);
});

test.each([
  [1536, '1.5 KB'],
  [3.5 * 1024 ** 3, '3.5 GB'],
])('a file of %d bytes has %s', (bytes, text) => {
  expect(formatSize(bytes)).toBe(text);
});
