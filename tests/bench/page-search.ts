/*
 * Runs the search in a built page and judges it by its longest hold, while the time until
 * everything is found is reported as a figure without a bound.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './page-search.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures whether people notice the search through a long conversation. */
export default async function pageSearch(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'page-search.page.ts');
  // The type argument is itself a promise, which `await` unwraps too.
  const { hold, time } = await runInPage<ReturnType<typeof measure>>(entry);
  return [
    {
      name: 'the longest that a search through 5000 rows holds the page, against 50 ms',
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${hold.toFixed(0)} ms`, 'typed and found': `${time.toFixed(0)} ms` },
    },
  ];
}
