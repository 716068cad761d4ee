import { expect, test } from 'vitest';
import { breakUpParagraphs } from './break-up-paragraphs';

const LINES = Array.from({ length: 100 }, (_, index) => `line ${index} of a very long story that nobody ends`);
const each = (prefix: string) => LINES.map((line) => prefix + line).join('\n');

test.each([
  ['code', `\`\`\`\`js\n${each('')}\n\`\`\`\n${each('')}\n\`\`\`\``],
  ['code whose first line has a separator', `~~~ a\u2028b\n${each('')}\n~~~`],
  ['quoted code', `> ~~~\n${each('> ')}\n> ~~~`],
  ['indented code', each('    ')],
  ['a list', each('- ')],
  ['a numbered list in a quote', each('> 1. ')],
  ['a table', `| a | b |\n| - | - |\n${each('| b |')}`],
  ['a table with a long row', `| a |\n| - |\n| ${LINES.join(' ')} |\n| b |`],
  ['paragraphs', LINES.join('\n\n')],
  ['a paragraph on one line', `It says:\n${LINES.join(' ')}`],
])('%s stays as it is, however long', (_, text) => expect(breakUpParagraphs(text)).toBe(text));

test.each([
  ['', ''],
  ['> ', '> '],
  ['  ', '  '],
])('a long paragraph whose lines begin with %j becomes several', (prefix, blank) => {
  const paragraphs = breakUpParagraphs(`\`\`\`\ncode\n\`\`\`\n${each(prefix)}`).split(`\n${blank}\n`);
  expect(paragraphs.length).toBeGreaterThan(2);
  expect(Math.max(...paragraphs.map(({ length }) => length))).toBeLessThan(2100);
  expect(paragraphs.join('\n')).toContain(each(prefix));
});
