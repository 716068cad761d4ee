/*
 * Runs the page script once and reports two rows. The first compares a new line after much output
 * with one after little, so the speed of the machine largely cancels out. The second sets a hold
 * against a fixed limit: 40 ms against 50 gives 0.8, under the bound of 1.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './job-output.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures whether the output of a job can be read as easily after megabytes as at its beginning. */
export default async function jobOutput(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'job-output.page.tsx');
  const { little, much, hold } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  return [
    {
      name: 'one more line of a job until it is painted, after 10 MB of output against 10 KB',
      ratio: much / little,
      bound: 1.5,
      figures: { '10 KB': `${little.toFixed(1)} ms`, '10 MB': `${much.toFixed(1)} ms` },
    },
    {
      name: 'the longest that opening 10 MB of output holds the page, against 50 ms',
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${hold.toFixed(0)} ms` },
    },
  ];
}
