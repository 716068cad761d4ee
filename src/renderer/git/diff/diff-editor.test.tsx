import { expect, test } from 'vitest';
import { cdp, type Locator, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FindBar } from '../../components/ui/find-in-page/find-bar';
import { ACTIVE_HIGHLIGHT } from '../../components/ui/find-in-page/highlights';
import { sourceOf } from '../../files/editor/use-editor-session';
import { raiseBridgeEvent } from '../../gallery/bridge-stand-in';
import { EditorSession } from '../../store/files/editing/editor-session';
import { createTestFile } from '../../store/files/editing/test-file';
import { DiffEditor } from './diff-editor';
import '../../styles/app.css';

async function openDiff(headText: string, text: string) {
  const disk = createTestFile(text);
  const session = new EditorSession({
    file: disk.file,
    seedText: text,
    autoSave: false,
    onFlags: () => {},
    onSaveFailed: () => {},
  });
  await session.sync();
  const source = sourceOf(session);
  const diffTo = (head: string) => (
    <main className="h-80 overflow-y-auto">
      <DiffEditor
        filename="code.txt"
        headText={head}
        source={source}
        isReadOnly={false}
        emptyNote="Nothing differs."
        onSave={() => {}}
      />
    </main>
  );
  const { rerender } = await render(diffTo(headText));
  const areas = () => [...document.querySelectorAll('textarea')];
  return {
    /** Shows the diff to another HEAD, as after a commit. */
    showHead: (head: string) => rerender(diffTo(head)),
    text: source.getText,
    /** The text areas with the caret, and the removed lines between them. */
    shown: () =>
      [...document.querySelectorAll('textarea, del .grow, button')]
        .map((piece) => {
          if (piece instanceof HTMLButtonElement) return '…';
          if (!(piece instanceof HTMLTextAreaElement)) return `-${piece.textContent.trimEnd().replaceAll('\n', '\n-')}`;
          const { value, selectionStart: start, selectionEnd: end } = piece;
          return piece === document.activeElement ? `${value.slice(0, start)}|${value.slice(end)}` : value;
        })
        .join('\n~\n'),
    /** Puts the caret behind these letters. */
    go(letters: string) {
      const area = areas().find(({ value }) => value.includes(letters)) as HTMLTextAreaElement;
      const end = area.value.indexOf(letters) + letters.length;
      area.focus();
      area.setSelectionRange(end, end);
    },
    async othersWrite(next: string) {
      disk.put(next);
      await session.sync();
    },
  };
}

const compose = (text: string) =>
  cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });

test('typing in an unchanged line cuts it out under the caret, and undo crosses the pieces', async () => {
  const { text, shown, go } = await openDiff('a\nb\nc\nd\n', 'a\nb\nc\nD\n');
  expect(shown()).toBe('a\nb\nc\n~\n-d\n~\nD');
  go('b');
  await userEvent.keyboard('1');
  expect(shown()).toBe('a\n~\n-b\n~\nb1|\nc\n~\n-d\n~\nD');
  await new Promise((resolve) => setTimeout(resolve, 600)); // letters typed after this time are undone separately
  await userEvent.keyboard('{ArrowDown}{ArrowDown}3');
  expect(shown()).toBe('a\n~\n-b\n~\nb1\nc\n~\n-d\n~\nD3|');
  expect(text()).toBe('a\nb1\nc\nD3\n');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(shown()).toBe('a\n~\n-b\n~\nb1\nc\n~\n-d\n~\nD|');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(shown()).toBe('a\nb|\nc\n~\n-d\n~\nD');
  await userEvent.keyboard('{Control>}yy{/Control}');
  expect(shown()).toBe('a\n~\n-b\n~\nb1\nc\n~\n-d\n~\nD3|');
});

test('keys at the edge of a piece lead on to the next one', async () => {
  const { shown, go } = await openDiff('one\nx\nlonger\n', 'one\nlonger\n');
  expect(shown()).toBe('one\n~\n-x\n~\nlonger');
  go('longe');
  await userEvent.keyboard('{ArrowUp}');
  expect(shown()).toBe('one|\n~\n-x\n~\nlonger');
  await userEvent.keyboard('{ArrowDown}');
  expect(shown()).toBe('one\n~\n-x\n~\nlonge|r');
  await userEvent.keyboard('{Control>}{Home}{/Control}{ArrowRight>4/}');
  expect(shown()).toBe('one\n~\n-x\n~\n|longer');
  await userEvent.keyboard('{ArrowLeft}');
  expect(shown()).toBe('one|\n~\n-x\n~\nlonger');
  await userEvent.keyboard('{Delete}');
  expect(shown()).toBe('-one\n-x\n-longer\n~\none|longer');
  await userEvent.keyboard('{Enter}');
  expect(shown()).toBe('one\n~\n-x\n~\n|longer');
  await userEvent.keyboard('{Backspace}');
  expect(shown()).toBe('-one\n-x\n-longer\n~\none|longer');
  await userEvent.keyboard('{Control>}{End}{/Control}{Delete}!');
  expect(shown()).toBe('-one\n-x\n-longer\n~\nonelonger!|');
});

test('while an input method makes a word, no cut moves, and what others write comes in after it', async () => {
  const { text, shown, go, othersWrite } = await openDiff('a\nb\nc\nd\n', 'a\nb\nc\nD\n');
  go('b');
  await compose('に');
  await othersWrite('zero\na\nb\nc\nD\n');
  await compose('にほ');
  expect(shown()).toBe('a\nbにほ|\nc\n~\n-d\n~\nD');
  await cdp().send('Input.insertText', { text: '日本' });
  await expect.poll(shown).toBe('zero\na\n~\n-b\n~\nb日本|\nc\n~\n-d\n~\nD');
  expect(text()).toBe('zero\na\nb日本\nc\nD\n');

  // A word that replaces several lines moves none of the lines below from their numbers.
  (document.activeElement as HTMLTextAreaElement).setSelectionRange(0, 5);
  await compose('か');
  const line = [...document.querySelectorAll('ins .grow > div')].find(({ textContent }) => textContent === 'D\n');
  expect(line?.getBoundingClientRect().top).toBe(document.querySelectorAll('textarea')[2]?.getBoundingClientRect().top);
  await cdp().send('Input.insertText', { text: '仮' });
  await expect.poll(text).toBe('zero\na\n仮\nD\n');
});

test('words are dragged to another piece, also when their own then ends', async () => {
  const { text } = await openDiff('a\nb ()\nc\nd\n', 'a\nb (salt)\nc\nD\n');
  const [, from, to] = page.getByRole('textbox').all() as [Locator, Locator, Locator];
  const sourcePosition = { x: 30, y: 10 };
  await from.dblClick({ position: sourcePosition });
  await from.dropTo(to, { sourcePosition, targetPosition: { x: 60, y: 10 } });
  expect(text()).toBe('a\nb ()\nc\nDsalt\n');
});

test('others write above the caret and over its line while somebody types', async () => {
  const { text, shown, go, othersWrite } = await openDiff('a\nb\nc\nd\n', 'a\nb\nc\nD\n');
  go('c');
  await userEvent.keyboard('1');
  await othersWrite('A\nb\nc\nD\nmore\n');
  await userEvent.keyboard('2');
  await othersWrite('b\nc\nD\n');
  await userEvent.keyboard('3');
  expect(text()).toBe('b\nc123\nD\n');
  expect(shown()).toBe('-a\n~\nb\n~\n-c\n-d\n~\nc123|\nD');
});

test('undo opens a gap in which the caret was', async () => {
  const far = Array.from({ length: 30 }, (_, index) => `line ${index}`).join('\n');
  const { shown, othersWrite } = await openDiff(`${far}\n`, `${far}\nend\n`);
  expect(shown()).toBe('…\n~\nline 26\nline 27\nline 28\nline 29\nend');
  await page.getByRole('button', { name: '26 unmodified lines' }).click();
  expect(shown()).toBe(`|${far}\nend`);
  await othersWrite(`${far}\n`);
  expect(shown()).toBe(`|${far}`);
});

test('what is in view stays in its place while others write above it, and the caret comes back into view', async () => {
  const lines = Array.from({ length: 500 }, (_, index) => `line ${index}`);
  const { go, othersWrite } = await openDiff('', `${lines.join('\n')}\n`);
  const scroller = page.getByRole('main').element();
  const topOf = (letters: string) =>
    [...document.querySelectorAll('ins .grow > div')]
      .find((line) => line.textContent === `${letters}\n`)
      ?.getBoundingClientRect().top;
  go('line 0');
  scroller.scrollTop = 4500;
  await expect.poll(() => topOf('line 255')).toBeGreaterThan(0);
  const top = topOf('line 255');
  await othersWrite(`above\nabove\n${lines.join('\n')}\n`);
  await new Promise(requestAnimationFrame);
  expect(topOf('line 255')).toBe(top);
  await userEvent.keyboard('!');
  await expect.poll(() => topOf('line 0!')).toBeGreaterThan(-5);
});

test('neither the edited line nor the caret moves when cuts do', async () => {
  const lines = Array.from({ length: 100 }, (_, index) => `line ${index}`);
  const text = (line: number, letters: string) => `${lines.with(line, letters).join('\n')}\n`;
  const { go, shown, showHead } = await openDiff(text(50, 'old'), text(50, 'new') + 'more\n'.repeat(30));
  const topOf = (letters: string) =>
    [...document.querySelectorAll('.diff-lines:not(del) .grow > div')]
      .find((line) => line.textContent === `${letters}\n`)
      ?.getBoundingClientRect().top;
  go('line 46');
  const top = topOf('line 46');
  expect(top).toBeGreaterThan(0);
  await userEvent.keyboard('!');
  expect(shown()).toContain('line 42\nline 43\nline 44\nline 45\n~\n-line 46\n~\nline 46!|\nline 47');
  expect(topOf('line 46!')).toBe(top);
  await showHead(text(50, 'new'));
  expect(shown()).toContain('~\nline 46!|\nline 47\nline 48\nline 49\nnew\n~\n…');
  expect(topOf('line 46!')).toBe(top);
});

test('words are found on both sides of a diff and come into view, but not in lines that are left out', async () => {
  const lines = Array.from({ length: 900 }, (_, index) => `line ${index}${index % 200 === 50 ? ' needle' : ''}`);
  await openDiff(lines.join('\n'), lines.map((line, index) => (index > 300 ? `${line}!` : line)).join('\n'));
  await render(<FindBar />);
  raiseBridgeEvent('onMenuFind');
  await userEvent.keyboard('needle');
  const status = page.getByRole('search').getByRole('status');
  await expect.element(status).toHaveTextContent('1 of 6');
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}');
  await expect.element(status).toHaveTextContent('6 of 6');
  const current = () => {
    const [range] = CSS.highlights.get(ACTIVE_HIGHLIGHT) ?? [];
    const line = range?.startContainer.parentElement;
    const { top = -1, bottom = 0 } = line?.getBoundingClientRect() ?? {};
    return top >= 0 && bottom <= 320 && line?.textContent;
  };
  await expect.poll(current).toBe('line 850 needle!\n');
});
