/*
 * Opens a small and a large project in one run of the page module and makes three rows of the
 * result. The first compares the two projects, so the machine's speed largely cancels out; the
 * others set holds in the large project against a fixed time.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './project-page.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures the page of a project with thousands of threads. */
export default async function projectPage(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'project-page.page.tsx');
  const { few, many, letter, range } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, {
    few: 50,
    many: 5000,
  });
  const hold = (what: string, time: number): BenchRow => ({
    name: `the longest that ${what} holds the page of a project with 5000 threads, against ${TOLERABLE_MS} ms`,
    ratio: time / TOLERABLE_MS,
    bound: 1,
    figures: { longest: `${time.toFixed(1)} ms` },
  });
  // The large project has a hundred times the threads, yet may take half as long again at most, so
  // work for each thread before the first rows show would break the bound.
  return [
    {
      name: 'processor time until the first rows of a project with 5000 threads show, against one with 50',
      ratio: many / few,
      bound: 1.5,
      figures: { '50 threads': `${few.toFixed(1)} ms`, '5000 threads': `${many.toFixed(1)} ms` },
    },
    hold('a letter in the search', letter),
    hold('a range of 500 ticked rows', range),
  ];
}
