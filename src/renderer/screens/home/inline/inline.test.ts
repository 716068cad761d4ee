import { expect, test } from 'vitest';
import { sourceName } from '../tasks/source-mark';
import { scanInline } from './scan-inline';
import { stripTitleLinks } from './strip-title-links';

/** Returns the parts of a line as markup: bold as <b>, links as <a target>, code as <c>, citations as <q>. */
const read = (line: string) =>
  scanInline(line)
    .map((part) => {
      if (part.type === 'link') return `<a ${part.target}>${part.text}</a>`;
      return part.type === 'text'
        ? part.text
        : `<${{ bold: 'b', code: 'c', citation: 'q' }[part.type]}>${part.text}</>`;
    })
    .join('');

test.each([
  ['a **b c** [d](https://e.f) `g` ⟦web:1⟧ h', 'a <b>b c</> <a https://e.f>d</a> <c>g</> <q>web:1</> h'],
  ['**see [a](b)**[c]()', '<b>see [a](b)</><a >c</a>'],
  ['`**a**` ** b ⟦c d⟧', '<c>**a**</> ** b <q>c d</>'],
  ['**a\nb** [a](b\nc) [a\nb](c)', '**a\nb** [a](b\nc) <a c>a\nb</a>'],
  ['**** `` [](a) ⟦⟧ [a] (b) [c', '**** `` [](a) ⟦⟧ [a] (b) [c'],
  ['***a*** *b* 2 ** 3', '<b>*a</>* *b* 2 ** 3'],
])('%j', (line, expected) => expect(read(line)).toBe(expected));

test('signs that are never closed are text, however many there are', () => {
  for (const sign of ['**\n', '[', '[a](', '[a](\n', '⟦']) {
    const line = sign.repeat(300_000);
    expect(scanInline(line)).toEqual([{ type: 'text', text: line }]);
    expect(stripTitleLinks(line)).toBe(line);
  }
});

test.each([
  ['Read [the **plan**](https://a.b) for ⟦linear:HAR-42⟧', 'Read the **plan** for HAR-42'],
  ['**Ask** [Noor]() about `[x]`', '**Ask** Noor about `[x]`'],
  ['⟦Linear:HAR-42⟧ ⟦linear :HAR-42⟧', 'Linear:HAR-42 linear :HAR-42'],
])('%j without its links', (title, expected) => expect(stripTitleLinks(title)).toBe(expected));

test('a source that nobody knows goes by its own name', () => {
  expect(['github', 'confluence', 'toString'].map(sourceName)).toEqual(['GitHub', 'Confluence', 'ToString']);
});
