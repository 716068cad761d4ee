import { expect, test } from 'vitest';
import { endOfOutput } from './terminal-writer';

const RED = '\u001b[31m';
const LINK = '\u001b]8;;https://a.example\u001b\\';
const PLAIN = '\u001b[m';

test.each([
  ['all, if there is no more', 'a\nb\n', 'a\nb\n'],
  ['the last lines', 'a\nb\nc\n', 'b\nc\n'],
  ['the last lines and what follows', 'a\nb\nc\nd', 'b\nc\nd'],
  ['a colour that began before', `${RED}a\nb\nc\n`, `${PLAIN}${RED}b\nc\n`],
  ['no colour that has ended', `${RED}a${PLAIN}\n${RED}b\nc\n`, `${PLAIN}${PLAIN}${RED}b\nc\n`],
  ['links and what a line erases', `a\n${LINK}b\u001b[K\nc\n\u001b[3`, `${LINK}b\u001b[K\nc\n\u001b[3`],
  ['all, where lines are written over others', 'a\nb\n\u001b[Ac\nd\n', 'a\nb\n\u001b[Ac\nd\n'],
])('of a long output, its end shows %s', (_, text, end) => {
  expect(endOfOutput(text, 2)).toBe(end);
});
