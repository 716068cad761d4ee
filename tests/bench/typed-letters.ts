/*
 * Runs the page module by way of `runInPage` and turns its four lists of letter times into three
 * rows. One row compares medians; the other two divide the slowest letter by `TOLERABLE_MS`.
 */
import { join } from 'node:path';
import { type BenchRow, median } from './bench-row';
import { runInPage } from './run-in-page';
import type { default as measure } from './typed-letters.page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures how long people wait from the press of a key until they see the letter. */
export default async function typedLetters(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'typed-letters.page.tsx');
  const { bare, alone, besideAgent, besideImage } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  // The maximum is taken, so a single slow letter decides the row: 40 ms against 50 give 0.8, and
  // 60 ms give 1.2, above the bound of 1.
  const longest = (what: string, times: number[]): BenchRow => ({
    name: `the longest that a letter takes while ${what}, against ${TOLERABLE_MS} ms`,
    ratio: Math.max(...times) / TOLERABLE_MS,
    bound: 1,
    figures: { median: `${median(times).toFixed(1)} ms`, longest: `${Math.max(...times).toFixed(1)} ms` },
  });
  // The bare text area is timed in the same run, so the speed of the machine largely cancels out.
  return [
    {
      name: 'a letter typed behind 20 000 others under 5000 rows until it is painted, against a bare text area',
      ratio: median(alone) / median(bare),
      bound: 2,
      figures: { 'bare text area': `${median(bare).toFixed(1)} ms`, composer: `${median(alone).toFixed(1)} ms` },
    },
    longest('the agent writes', besideAgent),
    longest('an image is prepared', besideImage),
  ];
}
