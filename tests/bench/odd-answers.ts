import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './odd-answers.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** Whether people notice that a service answers with far more text than anybody reads. */
export default async function oddAnswers(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'odd-answers.page.tsx');
  const [longest] = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  const { hold, place } = longest ?? { hold: 0, place: 'none' };
  return [
    {
      name: "the longest hold of the page while a text in a service's answer is a megabyte long, against 50 ms",
      ratio: hold / TOLERABLE_MS,
      bound: 1,
      figures: { hold: `${hold.toFixed(1)} ms`, at: place },
    },
  ];
}
