/*
 * Edits texts through `EditedLines` and checks three things: that lines and colours follow the
 * text, that old versions are let go, and that untouched lines remain the same objects. The
 * highlighter is replaced, so no colours ever come back and the tokens seen here are those carried
 * over from earlier lines. The first test plays the highlighter's part itself, with the real
 * `EditedSections`.
 */
import { expect, test, vi } from 'vitest';
import { heldMemory } from '../../../tests/held-memory';
import { EditedLines } from './edited-lines';
import { EditedSections } from './edited-sections';

vi.mock('./highlighter', () => ({
  highlight: vi.fn(),
  // Lets `setText` send just the lines of an edit. With false it would send the whole text each
  // time, and the sections would never be tested with small edits.
  isHighlighted: () => true,
  newHighlightId: () => 1,
  onColors: () => () => {},
}));

/** Returns random numbers from 0 to below `end`, always the same ones for a seed. */
function createDice(seed: number) {
  // The seed must not be 0, or each number would be 0. The product stays below 2 ** 53, so it is
  // exact.
  let state = seed;
  return (end: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % end;
  };
}

test('after any edits the lines are those of the text, here and where they get their colours', async () => {
  const { highlight } = vi.mocked(await import('./highlighter'));
  const roll = createDice(7);
  for (let play = 0; play < 200; play++) {
    const lines = new EditedLines('a.ts');
    const sections = new EditedSections<number>((a, b) => a === b);
    const colored: string[] = [];
    highlight.mockImplementation((request) => {
      // The request that `stop` causes has a null text and no edit.
      if (!('edit' in request)) return;
      const { from, removed, added } = request.edit;
      sections.edit(request.edit, request.version);
      // The placeholder stays if a changed section is wrongly taken for done, and the comparison
      // with the text then fails.
      colored.splice(from, removed, ...added.map(() => 'has no colours yet'));
      const tokenize = (section: string) => ({ lines: section.split('\n').map((text) => [{ text, color: 'red' }]) });
      for (let next = sections.highlightNext(tokenize); next; next = sections.highlightNext(tokenize)) {
        colored.splice(
          next.from,
          next.lines.length,
          ...next.lines.map((line) => line.map(({ text }) => text).join('')),
        );
      }
    });
    // The first listener also sends the empty text as one line, on which the later edits build.
    const stop = lines.subscribe(() => {});
    let text = '';
    for (let edit = 0; edit < 20; edit++) {
      const from = roll(text.length + 1);
      const to = Math.min(from + roll(6), text.length);
      // So few different letters often make the text around an edit look like the edit itself,
      // which is hard for a search for common ends.
      const added = Array.from({ length: roll(6) }, () => 'aab\n\n'[roll(5)]).join('');
      text = text.slice(0, from) + added + text.slice(to);
      lines.setText(text);
      const shown = lines.getSnapshot().map((line) => line.text);
      expect(shown.join('\n')).toBe(text);
      const tokens = lines.getSnapshot().map((line) => line.tokens.map((token) => token.text).join(''));
      expect(tokens.join('\n')).toBe(text);
      expect(colored.join('\n')).toBe(text);
    }
    stop();
  }
});

test('earlier versions of a long text leave the memory', () => {
  const lines = new EditedLines(null);
  const letters = new TextEncoder().encode('a line of a long text\n'.repeat(10_000));
  const write = () => lines.setText(new TextDecoder().decode(letters));
  write();
  const held = heldMemory(() => {
    for (let line = 0; line < 200; line++) {
      // Each line has 22 bytes with its line break, so this is the first letter of a line.
      letters[line * 22] = 65;
      write();
    }
  });
  expect(held).toBeLessThan(10_000_000); // keeping all versions would take 44 MB
  expect(lines.getSnapshot()[199]?.text).toBe('A line of a long text');
});

test('lines between those that others change stay the same', () => {
  const lines = new EditedLines('a.ts');
  lines.setText('a\nb\nc\nd');
  const [, b, c] = lines.getSnapshot();
  // Neither end is shared, so all four lines count as replaced by seven. Only the comparison line
  // by line finds `b` and `c` again.
  lines.setText('new\nA\nb\nc\nD\nnew\nnew');
  expect(lines.getSnapshot()[2]).toBe(b);
  expect(lines.getSnapshot()[3]).toBe(c);
});
