/*
 * Runs the page script and reports four rows. Two divide the time for a long text by that for a
 * short one, with a bound of 2, and two divide a hold by the tolerable time, with a bound of 1.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './markdown.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures whether a long text is as quick to open, and to add words to, as a short one. */
export default async function markdown(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'markdown.page.tsx');
  const { word, wordInLong, screen, screenOfLong, hold, singleBlockHold } =
    await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  const milliseconds = (time: number) => `${time.toFixed(1)} ms`;
  // A word that takes 1.2 ms in the paragraph and 1.8 ms in the long message gives 1.5, which is
  // within its bound; a hold of 60 ms against 50 gives 1.2, which is not. Single blocks have a row
  // of their own, so their hold cannot hide that of the mixed texts.
  return [
    {
      name: 'one more word in a message of 100 KB, against one in a paragraph',
      ratio: wordInLong / word,
      bound: 2,
      figures: { 'in the paragraph': milliseconds(word), 'in the message': milliseconds(wordInLong) },
    },
    {
      name: 'the first screen of a message of 100 KB, against a message that ends there',
      ratio: screenOfLong / screen,
      bound: 2,
      figures: { 'short message': milliseconds(screen), 'long message': milliseconds(screenOfLong) },
    },
    {
      name: 'the longest that a finished message, a growing table or a growing list holds the page, against 50 ms',
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': milliseconds(hold) },
    },
    {
      name: 'the longest that one quote, paragraph or list of 100 KB holds the page, against 50 ms',
      ratio: singleBlockHold / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': milliseconds(singleBlockHold) },
    },
  ];
}
