/*
 * Draws markdown texts into one view and measures two things: the time of a single synchronous
 * draw, and the longest hold while a text is drawn to its end. The helpers open a root, draw, and
 * close it again before the next one starts, because they share the view. Seven runs repeat the
 * whole set, and the smallest figure of each kind is kept.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { loadMarkdown, MarkdownView } from '../../src/renderer/markdown/markdown-view';
import { median } from './bench-row';
import { rest, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const PARAGRAPH =
  'The agent looked at **three files** in the folder and found that `hold.ts` is the one which keeps the promise, as the [docs](https://example.com/a) say; the rest follows from it.';
const SECTION = `## What happened

${PARAGRAPH}

${PARAGRAPH}

- first item with *some* text
- second item with \`code\`

| Name | Remark |
| --- | --- |
| one | two words |

> ${PARAGRAPH}

`;
/**
 * Whole sections are repeated and the count is rounded up, so the text is at least 100,000
 * characters long.
 */
const LONG = SECTION.repeat(Math.ceil(100_000 / SECTION.length));
const TABLE = `| Row | Text | Code |\n| --- | --- | --- |\n${'| one | some *text* here | `code` and more words |\n'.repeat(100)}`;
const LIST = '- one item with *some* text and `code` in it\n'.repeat(150);
/** Each text is 100 KB long, and a single block. */
const SINGLE_BLOCKS = [
  `> ${PARAGRAPH}\n>\n`,
  'one of many lines with *some* text and `code` in it\n',
  '- one item with *some* text and `code` in it\n',
].map((piece) => piece.repeat(100_000 / piece.length));

const view = document.body.appendChild(document.createElement('div'));
view.style.cssText = 'height: 700px; width: 760px; overflow: auto';

/** Returns times in milliseconds. Each is the shortest of some runs, since other programs can only lengthen it. */
export default async function measure() {
  // Loading comes first, so that it is not part of any time below.
  await loadMarkdown();
  const screen = firstScreen();
  const runs: Record<
    'word' | 'wordInLong' | 'screen' | 'screenOfLong' | 'finished' | 'table' | 'list' | 'singleBlock',
    number
  >[] = [];
  for (let run = 0; run < 7; run++) {
    // The awaits in this literal run one after another, which keeps two measurements from drawing
    // into the view at once.
    runs.push({
      word: await timeWord(PARAGRAPH),
      wordInLong: await timeWord(LONG + PARAGRAPH),
      screen: await timeOpening(screen),
      screenOfLong: await timeOpening(LONG),
      finished: await longestHold([LONG]),
      table: await longestHold(growthOf(TABLE)),
      list: await longestHold(growthOf(LIST)),
      singleBlock: await longestHoldOfEach(SINGLE_BLOCKS),
    });
  }
  // The minimum is taken for each kind by itself, and the hold below is the worst of three such
  // minima: 20, 45 and 30 ms give 45.
  const least = (what: keyof (typeof runs)[number]) => Math.min(...runs.map((run) => run[what]));
  return {
    word: least('word'),
    wordInLong: least('wordInLong'),
    screen: least('screen'),
    screenOfLong: least('screenOfLong'),
    hold: Math.max(least('finished'), least('table'), least('list')),
    singleBlockHold: least('singleBlock'),
  };
}

function openText() {
  const root = createRoot(view);
  return {
    draw(text: string) {
      const start = performance.now();
      flushSync(() => root.render(<MarkdownView text={text} />));
      // Reading scrollHeight forces the layout, and it stands before the clock is read, so the
      // time includes layout. Swapping the two properties would leave it out.
      return { isFull: view.scrollHeight > view.clientHeight, time: performance.now() - start };
    },
    close: () => root.unmount(),
  };
}

/** Returns as much of the long text as fills the view. */
function firstScreen() {
  const { draw, close } = openText();
  let length = 0;
  // Grows the text by one block at a time, cutting just after a blank line: the first try is the
  // heading alone, 18 characters. The loop relies on the long text being taller than the view.
  do length = LONG.indexOf('\n\n', length) + 2;
  while (!draw(LONG.slice(0, length)).isFull);
  close();
  return LONG.slice(0, length);
}

async function timeOpening(text: string) {
  const times: number[] = [];
  for (let opening = 0; opening < 9; opening++) {
    const { draw, close } = openText();
    times.push(draw(text).time);
    close();
    await rest(5);
  }
  return median(times);
}

/** Waits until a text is drawn. A long one is drawn in steps, which follow each other at once. */
async function allIsDrawn() {
  // Undefined differs from any length, so at least one wait takes place. The text counts as
  // complete when its length is the same after 500 ms.
  let length: number | undefined;
  while (view.textContent?.length !== length) {
    length = view.textContent?.length;
    await rest(500);
  }
}

async function timeWord(text: string) {
  const { draw, close } = openText();
  draw(text);
  // The text must be complete before words are added, or the remaining steps of its first drawing
  // would fall into the timed draws.
  await allIsDrawn();
  const times: number[] = [];
  for (let words = 1; words <= 40; words++) {
    // The same root draws again with one more word, so this times an update and not an opening.
    times.push(draw(text + ' word'.repeat(words)).time);
    await rest(2);
  }
  close();
  return median(times);
}

/**
 * Returns 200 growing beginnings of a text, the last of them the whole: 1000 characters give
 * pieces of 5, 10, 15 and so on up to 1000.
 */
const growthOf = (text: string) =>
  Array.from({ length: 200 }, (_, piece) => text.slice(0, Math.ceil((text.length * (piece + 1)) / 200)));

async function longestHold(texts: readonly string[]) {
  const { draw, close } = openText();
  const holds = await watchHolds();
  for (const text of texts) {
    draw(text);
    // Gives the page a turn between draws, so that they do not merge into one long task.
    await rest(0);
  }
  await allIsDrawn();
  const hold = await holds.end();
  close();
  return hold;
}

async function longestHoldOfEach(texts: readonly string[]) {
  let longest = 0;
  for (const text of texts) longest = Math.max(longest, await longestHold([text]));
  return longest;
}
