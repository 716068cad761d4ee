/*
 * Checks the parser that cuts terminal text into styled runs, and the scanner that reports only
 * the style at the end and the length of a torn sequence. Both are read through `tell`, which puts
 * a style into a short string for the tables. The later tests check that the two agree wherever a
 * text is cut, and that long sequences don't slow the parser down.
 */
import { expect, test } from 'vitest';
import { type AnsiSegment, type AnsiStyle, parseAnsi, scanStyle } from './parse-ansi';

/** "red fg:1": the text of each run, and what sets its style apart from the default. */
const read = (text: string) =>
  parseAnsi(text.replaceAll('ESC', '\u001b')).map(({ text, style }) => `${text}${tell(style)}`);

/**
 * Names come in the order of the style's fields, not of the codes, so `1;31` reads "fg:1 bold".
 * Palette colours are decimal; RGB ones are hex without leading zeros, so 1, 2, 3 reads 10203.
 */
function tell(style: AnsiStyle | null) {
  if (!style) return '';
  const tellColor = (color: AnsiStyle['fg']) => (color?.kind === 'rgb' ? color.rgb.toString(16) : color?.index);
  return Object.entries(style)
    .filter(([, value]) => value)
    .map(([name, value]) => ` ${name}${value === true ? '' : `:${tellColor(value)}`}`)
    .join('');
}

// `48:2::10:20:30` has five values after its code and loses the second, the colour space;
// `48:2:10:20:30` has four and loses none. Both give a141e. An incomplete or too large colour
// leaves the style as it was.
test.each([
  ['', []],
  ['plain', ['plain']],
  ['ESC[31mESC[0m', []],
  ['ESC[31mred ESC[0m plain', ['red  fg:1', ' plain']],
  ['ESC[31mA ESC[31mB', ['A B fg:1']],
  ['ESC[1;31ma', ['a fg:1 bold']],
  ['ESC[1;4maESC[0;3mb', ['a bold underline', 'b italic']],
  ['ESC[97;100ma', ['a fg:15 bg:8']],
  ['ESC[38;5;196;1ma', ['a fg:196 bold']],
  ['ESC[38;5ma', ['a']],
  ['ESC[38;5;999ma', ['a']],
  ['ESC[38;2;1;2;3ma', ['a fg:10203']],
  ['ESC[48:2::10:20:30ma', ['a bg:a141e']],
  ['ESC[48:2:10:20:30ma', ['a bg:a141e']],
  ['ESC[4:3maESC[4:0mb', ['a underline', 'b']],
  ['aESC[?25lbESC[2KcESC[1 md', ['abcd']],
  ['ESC]0;title\u0007a', ['a']],
  ['ESC]8;;http://x/ESC\\linkESC]8;;ESC\\ text', ['link text']],
  ['ESC]0;titleESC[1ma', ['a bold']],
  ['aESC]0;never ended\nb', ['a']],
  ['ESC(BaESC\nb\u009cc\rd', ['a\nbc\rd']],
  ['\u009b1ma\u009d0;title\u009cb', ['ab bold']],
])('%j', (text, expected) => expect(read(text)).toEqual(expected));

test.each([
  ['\u001b[1m', ' bold', 0],
  ['\u001b[1m\u001b[0m', '', 0],
  ['text\u001b', '', 1],
  ['\u001b[1mtext\u001b[3', ' bold', 3],
  ['text\u001b]0;title', '', 9],
  ['text\u001b(', '', 2],
])('%j goes on as%s, with %i characters torn', (text, expected, tornTailLength) => {
  const scan = scanStyle(text);
  expect(tell(scan.style ?? null)).toBe(expected);
  expect(scan.tornTailLength).toBe(tornTailLength);
});

test('wherever a text is cut, its end reads on in the style of its beginning', () => {
  const text =
    'a\u001b[1;38;2;1;2;3mb\u001b]0;title\u001b\\c\u001b]8;;x\u0007d\u009b4me\u001b(Bf\u001b[3\ng\u001b[0mh\u001b]0;i\u001b[7mj';
  // Compares letter by letter, since a cut inside a run makes two segments of one.
  const letters = (segments: AnsiSegment[]) =>
    segments.flatMap(({ text, style }) => [...text].map((letter) => `${letter}${tell(style)}`));
  const whole = letters(parseAnsi(text));
  for (let end = 0; end <= text.length; end += 1) {
    const { style, tornTailLength } = scanStyle(text.slice(0, end));
    // The torn tail goes to the second part, which would otherwise begin in the middle of a
    // sequence and show its rest as text. If the cut falls between the escape and the backslash
    // that end the title, only that escape is torn off, and the pair is then dropped as a sequence
    // of its own.
    const cut = end - tornTailLength;
    expect([...letters(parseAnsi(text.slice(0, cut))), ...letters(parseAnsi(text.slice(cut), style))]).toEqual(whole);
  }
});

test('a sequence of a great many codes is read as fast as as many sequences', () => {
  const time = (text: string) => {
    const start = performance.now();
    parseAnsi(text);
    return performance.now() - start;
  };
  const apart = time('\u001b[38;5;1mx'.repeat(100_000));
  // The limit is relative to the same machine's time for separate sequences, with 100 ms to spare
  // for when that is tiny. Work that grew with the square of the number of codes would exceed it.
  expect(time(`\u001b[${'38;5;1;'.repeat(100_000)}mx`)).toBeLessThan(5 * apart + 100);
});
