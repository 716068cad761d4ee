/*
 * Has a page measure painting times beside a list of 20 and one of 10 000 threads, and turns them
 * into rows. Two rows compare the long list with the short one, and the third sets the longest
 * hold against a fixed limit.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import { runInPage } from './run-in-page';
import type { default as measure } from './thread-list.page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures what the sidebar's list costs while people read and write beside it. */
export default async function threadList(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'thread-list.page.tsx');
  const { few, many, hold } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, { few: 20, many: 10_000 });
  // If a letter takes 5 ms beside the short list and 6 ms beside the long one, the ratio is 1.2,
  // below the bound of 1.5.
  const against = (what: string, one: number, other: number): BenchRow => ({
    name: `${what} until it is painted, beside a list of 10 000 threads against one of 20`,
    ratio: other / one,
    bound: 1.5,
    figures: { '20 threads': `${one.toFixed(1)} ms`, '10 000 threads': `${other.toFixed(1)} ms` },
  });
  return [
    against('a streamed word', few.word, many.word),
    against('a typed letter', few.key, many.key),
    {
      name: `the longest hold of the page while a list of 10 000 threads comes in, against ${TOLERABLE_MS} ms`,
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { 'longest hold': `${hold.toFixed(0)} ms` },
    },
  ];
}
