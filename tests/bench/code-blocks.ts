import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './code-blocks.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

const RUNS = 3;

/** Measures whether people notice that code gets its colours: a grammar takes long to load and to run. */
export default async function codeBlocks(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'code-blocks.page.tsx');
  const runs: Awaited<ReturnType<typeof measure>>[] = [];
  for (let run = 0; run < RUNS; run++) runs.push(await runInPage(entry)); // the first code comes only once per page
  // The machine's other programs can only lengthen the times.
  const first = Math.min(...runs.map((run) => run.first));
  const growing = Math.min(...runs.map((run) => run.growing));
  return [
    {
      name: 'the longest that the first 10 KB of code hold the page, against 50 ms',
      ratio: first / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${first.toFixed(0)} ms` },
    },
    {
      name: 'the longest that 10 KB of code hold the page while they grow, against 50 ms',
      ratio: growing / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${growing.toFixed(0)} ms` },
    },
  ];
}
