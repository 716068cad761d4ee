import { expect, test } from 'vitest';
import { diffTexts } from './diff-texts';
import { createDice } from './test-dice';
import { applyChanges } from './text-changes';

const ENTRIES = Array.from({ length: 40 }, () => '- host: db\n  port: 1\n').join('');

test.each([
  ['a word', 'let count = 10;\n', 'let total = 12;\n', ['count→total', '10→12']],
  ['lines', 'foo\nbar\n', 'foo\nbaz\nbar\n', ['→baz\n']],
  ['the last line', 'foo\nbar', 'foo\nbar\nbaz', ['→\nbaz']],
  ['words with no space between', '今天我给你写信', '今天他给你写长信', ['我→他', '→长']],
  ['indents', 'a();\n b();\nc();\n', 'if (x) {\n  a();\n   b();\n  c();\n}\n', ['→if (x) {\n  ', '→  ', '→  ', '→}\n']],
  ['some among lines alike', 'x\nx\nend\n', 'x y\nx\nlast\n', ['→ y', 'end→last']],
  ['one of many alike', ENTRIES, `${ENTRIES.slice(0, 418)}2${ENTRIES.slice(419)}`, ['1→2']],
])('changes %s', (_, before, after, expected) => {
  const changes = diffTexts(before, after);
  expect(changes.map(({ from, to, text }) => `${before.slice(from, to)}→${text}`)).toEqual(expected);
  expect(applyChanges(before, changes)).toBe(after);
});

test('what differs leads from one text to the other', () => {
  for (let seed = 1; seed <= 3000; seed++) {
    const roll = createDice(seed);
    const word = () => ['a', 'b', ' ', 'foo', '\n', '\n', 'x\n', '}\n', '🙂'][roll(9)] ?? '';
    const before = Array.from({ length: roll(60) }, word);
    const after = before.flatMap((part) => (roll(5) > 0 ? [part] : Array.from({ length: roll(3) }, word)));
    const [text, newText] = [before.join(''), after.join('')];
    expect(applyChanges(text, diffTexts(text, newText)), `seed ${seed}`).toBe(newText);
  }
});
