/*
 * Turns the two times from the page into one row. The plain calls serve as the unit, so the speed
 * of the machine largely cancels out: 90 ms for cards against 60 ms gives 1.5, within the bound of
 * 2.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './connector-cards.page';
import { runInPage } from './run-in-page';

/** Measures what the answers of connected services cost while their cards are closed. */
export default async function connectorCards(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'connector-cards.page.tsx');
  const { cards, rows } = await runInPage<Awaited<ReturnType<typeof measure>>>(entry);
  return [
    {
      name: 'a thread with 200 closed cards of 50 pull requests each, against one with 200 other tool calls',
      ratio: cards / rows,
      bound: 2,
      figures: { cards: `${cards.toFixed(0)} ms`, 'other calls': `${rows.toFixed(0)} ms` },
    },
  ];
}
