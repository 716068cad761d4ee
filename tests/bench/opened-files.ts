/*
 * Has the page module measured in a real browser and turns its raw times and heap sizes into rows
 * of ratio and bound. A ratio at or below its bound passes, so each row is built so that smaller
 * is better. Typing is compared with a bare text area, holds with a limit in milliseconds, and the
 * heap with its own earlier size.
 */
import { join } from 'node:path';
import { type BenchRow, median } from './bench-row';
import type { default as measure } from './opened-files.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** The longest that the largest text to edit may hold the page, since the browser lays out all of it. */
const MOST_FOR_TEXT_MS = 250;

/** Measures what large files, and many of them, cost the page. */
export default async function openedFiles(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'opened-files.page.tsx');
  const found = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, [100, 200], ['drawing/frame.html']);
  const { bare, typed, opened, merged, read } = found;
  // The heaps come in the order of the counts passed above, 100 before 200.
  const [few = 0, many = 0] = found.heaps;
  const inMegabytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`;
  // The ratio is the share of the limit that was used: 200 ms against 250 ms gives 0.8, which the
  // bound of 1 lets pass.
  const longest = (what: string, time: number, most = TOLERABLE_MS): BenchRow => ({
    name: `the longest that ${what} holds the page, against ${most} ms`,
    ratio: time / most,
    bound: 1,
    figures: { longest: `${time.toFixed(1)} ms` },
  });
  return [
    {
      name: 'a letter typed in a file of 200 000 characters until it is painted, against a bare text area',
      ratio: median(typed) / median(bare),
      bound: 3,
      figures: { 'bare text area': `${median(bare).toFixed(1)} ms`, editor: `${median(typed).toFixed(1)} ms` },
    },
    longest('opening a file of 200 000 characters', opened, MOST_FOR_TEXT_MS),
    longest('merging 700 changes into it', merged, MOST_FOR_TEXT_MS),
    longest('a PDF of 500 pages', read),
    {
      name: "the page's heap after 200 files were opened and closed, against 100",
      ratio: many / few,
      bound: 1.2,
      figures: { 'after 100': inMegabytes(few), 'after 200': inMegabytes(many) },
    },
  ];
}
