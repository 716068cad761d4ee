/*
 * Sets the one number from the page, the longest hold in milliseconds while the list opens,
 * against the tolerable hold. The ratio may reach 1, so the row judges the worst single hold and
 * not the total time.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './finished-jobs.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures the list of jobs in a workspace that has run thousands of commands. */
export default async function finishedJobs(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'finished-jobs.page.tsx');
  const opened = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  return [
    {
      name: `the longest that opening a list of 2000 finished jobs holds the page, against ${TOLERABLE_MS} ms`,
      ratio: opened / TOLERABLE_MS,
      bound: 1,
      figures: { longest: `${opened.toFixed(1)} ms` },
    },
  ];
}
