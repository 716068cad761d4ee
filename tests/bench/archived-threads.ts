/*
 * Runs the page script with 3000 threads and turns the one number that comes back, the longest
 * hold in milliseconds, into a single row. The ratio is that hold divided by TOLERABLE_MS, so a
 * hold of exactly that length gives 1, the bound.
 */
import { join } from 'node:path';
import type { default as measure } from './archived-threads.page';
import type { BenchRow } from './bench-row';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

const THREADS = 3000;

/** Measures how long the page is held while somebody searches thousands of archived threads. */
export default async function archivedThreads(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'archived-threads.page.tsx');
  const hold = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, { count: THREADS });
  return [
    {
      name: `the longest that a letter in the search of ${THREADS} archived threads holds the page, against ${TOLERABLE_MS} ms`,
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { longest: `${hold.toFixed(1)} ms` },
    },
  ];
}
