/*
 * Follows colours from raw escape codes to inline CSS, through both the parser and `cssFor`.
 */
import { expect, test } from 'vitest';
import { cssFor } from './ansi-colors';
import { parseAnsi } from './parse-ansi';

// Bold lifts red from index 1 to 9, its bright form. For 67, 67 - 16 = 51 = 1 × 36 + 2 × 6 + 3,
// which picks the steps 95, 135 and 175: `#5f87af`.
test.each([
  ['1;31', { color: 'var(--color-ansi-bright-red)', fontWeight: 600 }],
  ['31;42', { color: 'var(--color-ansi-red)', backgroundColor: 'var(--color-ansi-green)' }],
  ['97', { color: 'var(--color-ansi-bright-white)' }],
  ['31;7', { color: 'var(--color-popover-bg)', backgroundColor: 'var(--color-ansi-red)' }],
  ['44;7', { color: 'var(--color-ansi-blue)', backgroundColor: 'var(--solid-primary)' }],
  ['38;5;16', { color: '#000000' }],
  ['38;5;67', { color: '#5f87af' }],
  ['38;5;231', { color: '#ffffff' }],
  ['48;5;232', { backgroundColor: '#080808' }],
  ['48;5;255', { backgroundColor: '#eeeeee' }],
  ['38;2;1;2;3', { color: '#010203' }],
  ['2;3;4;9', { opacity: 0.6, fontStyle: 'italic', textDecorationLine: 'underline line-through' }],
])('draws %s as %j', (codes, css) => {
  const [segment] = parseAnsi(`\u001b[${codes}mtext`);
  // A text without style would give null here and fail the comparison.
  expect(segment?.style && cssFor(segment.style)).toEqual(css);
});
