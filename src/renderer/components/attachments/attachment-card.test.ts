import { expect, test } from 'vitest';
import { pastePreview } from './attachment-card';

test.each([
  ['  two\n\n words ', 'two words'],
  ['x'.repeat(40), `${'x'.repeat(30)}…`],
  [`${'x'.repeat(29)}😀 and more`, `${'x'.repeat(29)}…`],
])('a paste is previewed on one line', (text, preview) => {
  expect(pastePreview(text)).toBe(preview);
});
