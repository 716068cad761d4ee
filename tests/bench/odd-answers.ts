/*
 * Runs the page script, which returns the slowest conversion and the longest hold, each with a
 * description of what caused it.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './odd-answers.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Measures whether people notice that a service answers with nonsense, or with far more text than anybody reads. */
export default async function oddAnswers(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'odd-answers.page.tsx');
  const { conversion, hold } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  // The cause goes into the figures beside the time, so a bad row names its case: 75 ms against a
  // limit of 50 gives 1.5.
  const against = (name: string, { time, of }: typeof hold): BenchRow => ({
    name: `${name}, against ${TOLERABLE_MS} ms`,
    ratio: time / TOLERABLE_MS,
    bound: 1,
    figures: { longest: `${time.toFixed(1)} ms`, of },
  });
  return [
    against('the conversion of 64 KB of anything that a service may write', conversion),
    against('the longest hold of the page while a text of an answer is a megabyte long', hold),
  ];
}
