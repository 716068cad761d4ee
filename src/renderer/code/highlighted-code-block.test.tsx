/*
 * Renders code blocks in a browser and looks at what is drawn: text, colours, line numbers,
 * heights and scrolling. Colours arrive some time after the text, so the tests wait for them.
 * Where code must stay plain, they first wait until other code has its colours, since a lack of
 * colours proves nothing before that.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { CodeBlock } from './code-block';
import { DiffBlock } from './diff-block';
import { HighlightedCodeBlock } from './highlighted-code-block';
import { HIGHLIGHT_MAX_CHARS } from './highlighting';
import '../styles/app.css';

/** A comment over the border of two sections, and much else to colour. */
const CODE = [
  ...Array.from({ length: 30 }, (_, index) => `const seat${index} = hold(${index}, 'paid');`),
  ...['/*', ...Array.from({ length: 20 }, () => ' return to the seats'), '*/'],
  ...Array.from({ length: 50 }, (_, index) => `export function free${index}() { return \`\${seat${index}}\`; }`),
].join('\n');

/**
 * Coloured text is told from plain text by the style on its span.
 */
const coloredText = (place: Element) =>
  [...place.querySelectorAll('span[style]')].map((span) => span.textContent).join('');
const isColored = (place: Element) => vi.waitFor(() => expect(coloredText(place)).not.toBe(''));

test('colours what a tag names a grammar for, and leaves the rest plain', async () => {
  // Three of these are names that every object inherits, and "foo" is no language. "TS" shows that
  // capitals don't matter.
  const tags = [
    'typescript',
    'python',
    'csharp',
    'c++',
    'shell-script',
    'constructor',
    '__proto__',
    'toString',
    'foo',
    'TS',
  ];
  const { container } = await render(
    tags.map((tag) => (
      <CodeBlock key={tag} language={tag}>
        {"if (1) return 'a'"}
      </CodeBlock>
    )),
  );
  await isColored(container.lastElementChild as Element); // it was the last one to ask for colours
  await vi.waitFor(
    () =>
      expect(tags.filter((_, index) => coloredText(container.children[index] as Element))).toEqual([
        'typescript',
        'python',
        'csharp',
        'c++',
        'shell-script',
        'TS',
      ]),
    20_000,
  );
  // Each block shows its code exactly once: ten pieces of code split the text into eleven.
  expect(container.textContent?.split("if (1) return 'a'")).toHaveLength(tags.length + 1);
});

test('code that grows keeps its colours and the place it is scrolled to, and ends as if it had come at once', async () => {
  const whole = await render(<CodeBlock language="ts">{CODE}</CodeBlock>);
  // `free49` is in the last line, so by now the highlighter has reached the end.
  await vi.waitFor(() => expect(coloredText(whole.container)).toContain('free49'));

  const growing = await render(<CodeBlock language="ts">{'const'}</CodeBlock>);
  await isColored(growing.container);
  const scroller = growing.container.querySelector('.overflow-auto') as Element;
  let colored = 0;
  let place = 0;
  // The steps cut through words, the comment and the template strings, so the code is often
  // incomplete on the way.
  for (let length = 40; length < CODE.length; length += 40) {
    await growing.rerender(<CodeBlock language="ts">{CODE.slice(0, length)}</CodeBlock>);
    // The browser limits `scrollTop` to what there is to scroll. Once 50 is reached the test
    // leaves it alone, and any later move comes from the new code.
    if (place < 50)
      scroller.scrollTop = 50; // less while there is not enough code to scroll so far
    else expect(scroller.scrollTop).toBe(place);
    place = scroller.scrollTop;
    // Gives colours that have arrived a chance to be drawn.
    await new Promise(requestAnimationFrame);
    const now = coloredText(scroller).length;
    expect(now).toBeGreaterThan(colored - 20); // a word that grows can lose its colour
    colored = now;
  }
  await growing.rerender(<CodeBlock language="ts">{CODE}</CodeBlock>);
  // Compares the markup too, so a colour left over from an unfinished state would be found.
  await vi.waitFor(() => expect(scroller.innerHTML).toBe(whole.container.querySelector('.overflow-auto')?.innerHTML));
  expect(scroller.scrollTop).toBe(50);
});

test('code that comes back has its colours at once, and its height never changes with them', async () => {
  const lines = CODE.split('\n').slice(0, 20).join('\n');
  // The comment continues the 20th line and makes it wrap, where a change of width would also
  // change the height.
  const block = (
    <HighlightedCodeBlock filename="seats.ts" contents={`${lines}// and once more ${'until it wraps '.repeat(20)}`} />
  );
  const first = await render(block);
  const { offsetHeight } = first.container;
  await vi.waitFor(() => expect(coloredText(first.container)).toContain('once more'));
  expect(first.container.offsetHeight).toBe(offsetHeight);
  await first.unmount();
  // Doesn't wait, unlike the first time: the colours must be there with the first drawing.
  expect(coloredText((await render(block)).container)).toContain('once more');
});

// All three kinds of line break end a line. Empty lines are dropped at the end but kept at the
// start, and an empty text still has one line.
test.each([
  { contents: 'a\rb\r\nc\n\n\n', lines: ['a', 'b', 'c'] },
  { contents: '\n\na', lines: ['', '', 'a'] },
  { contents: '', lines: [''] },
])('shows $contents as the lines $lines', async ({ contents, lines }) => {
  const { container } = await render(<HighlightedCodeBlock filename="a.txt" contents={contents} lineNumbers />);
  expect(container.textContent).toBe(`${lines.join('\n')}\n`);
  const numbers = [...container.querySelectorAll('[data-number]')].map((line) => line.getAttribute('data-number'));
  expect(numbers).toEqual(lines.map((_, index) => String(index + 1)));
});

test('a line stands beside its number, however long its first word is', async () => {
  // 400 letters without a space don't fit into the narrow box. If the word moved below its number
  // as a whole, the two would be a line apart.
  const text = `one\n${'word'.repeat(100)}\nthree`;
  const { container } = await render(
    <div className="w-75">
      <HighlightedCodeBlock filename="a.txt" contents={text} lineNumbers />
      <DiffBlock name="a.txt" oldString="" newString={text} />
    </div>,
  );
  const numbers = [...container.querySelectorAll('[data-number]')];
  // Measures from the bottom of the number to the bottom of the first letter after it.
  const distances = numbers.map((number) => {
    const letter = new Range();
    letter.setStart(number.nextSibling as Text, 0);
    letter.setEnd(number.nextSibling as Text, 1);
    return letter.getBoundingClientRect().bottom - number.getBoundingClientRect().bottom;
  });
  // Three lines in each of the two blocks.
  expect(distances).toHaveLength(6);
  expect(Math.max(...distances.map(Math.abs))).toBeLessThan(4);
});

test('only code up to a certain length is coloured', async () => {
  // One quote, `HIGHLIGHT_MAX_CHARS` - 2 letters and the "b" make exactly the limit. The "c" added
  // below goes one beyond it.
  const longest = `'${'a\n'.repeat(HIGHLIGHT_MAX_CHARS / 2 - 1)}b`;
  const box = (contents: string) => (
    <div className="h-25 overflow-auto">
      <HighlightedCodeBlock filename="a.ts" contents={contents} />
    </div>
  );
  // Comes before the allowed one, so it has had its chance when that one is coloured.
  const long = await render(box(`${longest}c`));
  const allowed = await render(box(longest));
  await isColored(allowed.container);
  expect(coloredText(long.container)).toBe('');
});

test('a line too long to be drawn at once is laid out in parts, and copied as it was written', async () => {
  const text = `first\n${'x'.repeat(300_000)}\nlast`;
  const { container } = await render(<HighlightedCodeBlock filename="a.json" contents={text} lineNumbers />);
  const code = container.firstElementChild as Element;
  getSelection()?.selectAllChildren(code);
  const clipboardData = new DataTransfer();
  // An event made by hand copies nothing by itself: what the clipboard data holds afterwards was
  // put there by the block's own handler. It must bubble to reach React, which listens at the
  // root.
  code.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }));
  // Compares outside of `toBe`, so a failure doesn't print 300,000 letters.
  expect(clipboardData.getData('text/plain').trimEnd() === text).toBe(true);
});

test('code far from view is coloured once it comes near', async () => {
  const code = (name: string) => <HighlightedCodeBlock filename={name} contents="const a = 1;" />;
  const { container } = await render(
    <div className="h-25 overflow-auto">
      {code('near.ts')}
      <div className="h-[3000px]" />
      {code('far.ts')}
    </div>,
  );
  const box = container.firstElementChild as Element;
  await isColored(box.firstElementChild as Element);
  // The near block has its colours by now, so the highlighter is running and only the distance
  // holds this one back.
  expect(coloredText(box.lastElementChild as Element)).toBe('');
  box.scrollTop = 3000;
  await isColored(box.lastElementChild as Element);
});

test('lines of a machine stay plain, and leave colours to the rest', async () => {
  // About 6,000 letters in one line.
  const machine = `const a = [${'1,'.repeat(3000)}];`;
  const { container } = await render(
    <HighlightedCodeBlock filename="a.ts" contents={`${machine}\n${machine}\nconst last = 1;`} lineNumbers />,
  );
  await isColored(container);
  // The short line is coloured although two long ones precede it.
  expect(coloredText(container)).toBe('const last = 1;');
  const numbers = [...container.querySelectorAll('[data-number]')].map((line) => line.getAttribute('data-number'));
  expect(numbers).toEqual(['1', '2', '3']);
});

test('when the highlighter dies, the next text starts another', async () => {
  const post = vi.spyOn(Worker.prototype, 'postMessage');
  await isColored((await render(<HighlightedCodeBlock filename="a.ts" contents="const a = 1;" />)).container);
  // The spy still passes messages on, and records which worker each was posted to.
  const worker = post.mock.contexts[0] as unknown as Worker;
  worker.terminate();
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // `terminate` stops a worker without any event, so the error is sent by hand.
  worker.dispatchEvent(new ErrorEvent('error', { message: 'Out of memory' }));
  expect(log).toHaveBeenCalledWith('[code] The highlighter failed:', 'Out of memory');
  // Uses another text, because code that was shown before may have its colours without a worker.
  await isColored((await render(<HighlightedCodeBlock filename="a.ts" contents="const b = 2;" />)).container);
});
