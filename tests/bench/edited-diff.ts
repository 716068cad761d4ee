/*
 * Has the page measure diffs with 10 and with 1000 changes and makes two rows: one compares the
 * typing times of the two, the other sets the longest hold of a wholly changed diff against the
 * tolerable one.
 */
import { join } from 'node:path';
import { type BenchRow, median } from './bench-row';
import type { default as measure } from './edited-diff.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures whether typing in a diff stays quick, however much has changed. */
export default async function editedDiff(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'edited-diff.page.tsx');
  const { typed, opened } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, [10, 1000]);
  // The times come in the order of the counts passed above. A missing list gives NaN, not a ratio
  // that looks good.
  const [few = Number.NaN, many = Number.NaN] = typed.map(median);
  return [
    {
      name: 'a letter typed in a diff with 1000 changed lines until it is painted, against 10',
      ratio: many / few,
      bound: 2,
      figures: { '10 changed lines': `${few.toFixed(1)} ms`, '1000 changed lines': `${many.toFixed(1)} ms` },
    },
    {
      name: 'the longest that a diff of 200 000 characters that all differ holds the page, against 50 ms',
      ratio: opened / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${opened.toFixed(1)} ms` },
    },
  ];
}
