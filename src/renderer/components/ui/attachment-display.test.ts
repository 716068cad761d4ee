import { expect, test } from 'vitest';
import { pastePreview } from './attachment-display';

test.each([
  ['  two\n\n words ', 'two words'],
  ['x'.repeat(50), `${'x'.repeat(40)}…`],
  [`${'x'.repeat(39)}😀 and more`, `${'x'.repeat(39)}…`],
])('a paste is previewed on one line', (text, preview) => {
  expect(pastePreview(text)).toBe(preview);
});
