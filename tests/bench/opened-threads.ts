/*
 * Compares the page's heap after 50 threads with that after 24, both taken in one run of the page
 * module, so that memory kept for closed threads shows as a ratio above the bound.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './opened-threads.page';
import { runInPage } from './run-in-page';

/** Measures how much memory the page keeps for threads that were opened. */
export default async function openedThreads(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'opened-threads.page.ts');
  // The counts must rise, since the page goes on opening threads until it reaches the next one.
  const [few = 0, many = 0] = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, [24, 50]);
  const inMegabytes = (bytes: number) => `${(bytes / 1e6).toFixed(1)} MB`;
  return [
    {
      name: "the page's heap after 50 threads were opened in turn, against 24",
      ratio: many / few,
      bound: 1.2,
      figures: { 'after 24': inMegabytes(few), 'after 50': inMegabytes(many) },
    },
  ];
}
