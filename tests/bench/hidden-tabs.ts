/*
 * Runs the measurement inside a page and turns its two lists of times into one row. Medians keep
 * single slow frames from deciding the result: 2 ms without tabs and 2.5 ms beside them give a
 * ratio of 1.25, under the bound of 1.5.
 */
import { join } from 'node:path';
import { type BenchRow, median } from './bench-row';
import type { default as measure } from './hidden-tabs.page';
import { runInPage } from './run-in-page';

/** Measures what hidden tabs cost while somebody reads the conversation. */
export default async function hiddenTabs(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'hidden-tabs.page.tsx');
  const times = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  const [without, beside] = [median(times.without), median(times.beside)];
  return [
    {
      name: 'processor time of a frame with new words beside ten hidden tabs, two of them of running jobs, against none',
      ratio: beside / without,
      bound: 1.5,
      figures: { 'no tabs': `${without.toFixed(2)} ms`, 'ten tabs': `${beside.toFixed(2)} ms` },
    },
  ];
}
