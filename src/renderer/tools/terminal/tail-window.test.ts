/*
 * Exercises advanceTailWindow with growing, overlong, coloured and replaced output. The growth
 * test feeds each window back in, as a running command would, while the others mostly start from
 * nothing.
 */
import { expect, test } from 'vitest';
import { advanceTailWindow, type TailWindow } from './tail-window';

const lines = (from: number, to: number) => Array.from({ length: to - from }, (_, index) => `line ${from + index}\n`);

test('the start stays until the window has doubled, and then a line begins it', () => {
  let window: TailWindow | undefined;
  const starts = new Set<number>();
  for (let count = 1; count <= 700; count += 1) {
    window = advanceTailWindow(lines(0, count), window);
    starts.add(window.startChar);
    expect(window.text.endsWith(`line ${count - 1}\n`)).toBe(true);
    if (count === 300) expect(window).toMatchObject({ truncated: false, startChar: 0 });
    if (count === 301) expect(window).toMatchObject({ truncated: true, text: lines(151, 301).join('') });
  }
  expect(starts.size).toBe(4);
  expect(advanceTailWindow([lines(0, 301).join('')])).toEqual(advanceTailWindow(lines(0, 301)));
});

test('long lines are cut inside only where none ends', () => {
  expect(advanceTailWindow(['x'.repeat(50_000)]).text.length).toBe(20_000);
  // Dropping 500 of 45,000 characters puts the 20,000-character limit inside a line, so the cut
  // moves on to the next line and 19 whole ones remain.
  const wide = `${'x'.repeat(999)}\n`.repeat(45);
  const { text } = advanceTailWindow([wide.slice(500)]);
  expect(text).toBe(`${'x'.repeat(999)}\n`.repeat(19));
});

test('colours go on across the cut, and no sequence is torn by it', () => {
  const red = '\u001b[31m';
  const window = advanceTailWindow([red, ...lines(0, 400)]);
  expect(window.initialStyle?.fg).toEqual({ kind: 'palette', index: 1 });
  expect(advanceTailWindow([red, '\u001b[0m', ...lines(0, 400)]).initialStyle).toBeUndefined();
  // The limit falls three characters into the colour sequence, so the cut moves back to its
  // beginning.
  const torn = advanceTailWindow([`${'x'.repeat(30_000)}${red}${'y'.repeat(19_998)}`]);
  expect(torn.text).toBe(`${red}${'y'.repeat(19_998)}`);
});

test('an output that was replaced is shown from its start', () => {
  const window = advanceTailWindow(lines(0, 400));
  expect(advanceTailWindow(['done\n'], window)).toMatchObject({ text: 'done\n', startChar: 0 });
  // Padding makes this output longer than the old start, so only the comparison of text can reveal
  // the replacement.
  const other = lines(1000, 1200)
    .join('')
    .padStart(window.startChar + 10, '-');
  expect(advanceTailWindow([other], window)).toMatchObject({ text: other, startChar: 0 });
});
