import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './pushed-thread.page';
import { runInPage } from './run-in-page';

/** Measures what a push that changes one thread costs, from the frame's text to the store. */
export default async function pushedThread(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'pushed-thread.page.ts');
  const { few, many } = await runInPage<ReturnType<typeof measure>>(entry, { few: 100, many: 10_000 });
  return [
    {
      name: 'a pushed change of one of 10 000 threads, against one of 100',
      ratio: many / few,
      bound: 5,
      figures: { '100 threads': `${(few * 1000).toFixed(0)} µs`, '10 000 threads': `${(many * 1000).toFixed(0)} µs` },
    },
  ];
}
