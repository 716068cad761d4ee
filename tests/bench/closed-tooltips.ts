import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './closed-tooltips.page';
import { runInPage } from './run-in-page';

/** Measures what closed tooltips cost: nearly all buttons have one, and at most one is open. */
export default async function closedTooltips(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'closed-tooltips.page.tsx');
  const { bare, tooltips } = await runInPage<ReturnType<typeof measure>>(entry);
  return [
    {
      name: 'mounting 2000 buttons with closed tooltips, against the buttons alone',
      ratio: tooltips / bare,
      bound: 1.5,
      figures: { 'buttons alone': `${bare.toFixed(1)} ms`, 'with tooltips': `${tooltips.toFixed(1)} ms` },
    },
  ];
}
