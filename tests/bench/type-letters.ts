import type { Browser, Page } from 'playwright';
import { recordWork } from './processor-time';

const LETTERS = 40;
const PAUSE_MS = 50;

declare global {
  /** Provided by `runInPage`. */
  var typeLetters: () => Promise<number[]>;
}

/**
 * Types into the focused field. Returns for each letter the page's processor time from the key press until the letter
 * was painted, in milliseconds. A task that the key has to wait for counts in full.
 */
export async function typeInto(browser: Browser, page: Page): Promise<number[]> {
  const endRecord = await recordWork(browser, page);
  const listening = await page.evaluateHandle(markLetters);
  for (let letter = 0; letter < LETTERS; letter++) {
    await page.keyboard.press('x');
    await page.waitForTimeout(PAUSE_MS);
  }
  await listening.evaluate((marking) => marking.abort());
  const { tasks, marks } = await endRecord();
  const painted = marks('painted');
  if (painted.length < LETTERS) throw new Error('Not every key has become a letter.');
  return marks('pressed').map((pressed, letter) => {
    const between = tasks.filter(({ start, end }) => end > pressed && start < Number(painted[letter]));
    return between.reduce((sum, { processorTime }) => sum + processorTime, 0);
  });
}

/** Runs in the page. */
function markLetters() {
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  let pressed = 0;
  const noteKey = ({ timeStamp }: Event) => {
    pressed = timeStamp;
  };
  const noteLetter = () => {
    performance.mark('bench:pressed', { startTime: pressed });
    requestAnimationFrame(() => {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => performance.mark('bench:painted');
      port2.postMessage(null);
    });
  };
  window.addEventListener('keydown', noteKey, options);
  window.addEventListener('input', noteLetter, options);
  return listening;
}
