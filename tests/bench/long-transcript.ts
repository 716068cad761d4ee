/*
 * Measures twice, in separate runs of the page: once with the 5000 rows spread over 100 turns and
 * once with them in a single turn. Each run adds four rows, two relative to a short thread and two
 * against fixed limits in milliseconds.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './long-transcript.page';
import { runInPage } from './run-in-page';
import { TOLERABLE_MS } from './watch-holds';

/** If frames take longer than this, people see that scrolling stutters. */
const SMOOTH_FRAME_MS = 33;

/** Measures opening and scrolling a thread of 5000 rows, with many messages of its user and with one. */
export default async function longTranscript(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'long-transcript.page.tsx');
  const rows: BenchRow[] = [];
  for (const turns of [100, 1]) {
    const result = await runInPage<Awaited<ReturnType<typeof measure>>>(entry, { turns });
    const { opened, returned, hold, slowFrame } = result;
    const thread = `a thread of 5000 rows in ${turns === 1 ? 'one turn' : `${turns} turns`}`;
    // Dividing by the short thread's time shows whether the cost grows with length: 30 ms for 50
    // rows and 42 ms for 5000 give 1.4, under the bound of 1.5.
    const against = (what: string, { short, long }: typeof opened): BenchRow => ({
      name: `the end of ${thread} ${what}, against one of 50`,
      ratio: long / short,
      bound: 1.5,
      figures: { '50 rows': `${short.toFixed(1)} ms`, '5000 rows': `${long.toFixed(1)} ms` },
    });
    // The hold and the frame have no short counterpart, so a ratio of 1 means exactly at the
    // limit.
    rows.push(
      against('when it is opened', opened),
      against('on return', returned),
      {
        name: `the longest hold of the page while the rest of ${thread} is painted, against ${TOLERABLE_MS} ms`,
        ratio: hold / TOLERABLE_MS,
        bound: 1,
        figures: { hold: `${hold.toFixed(1)} ms` },
      },
      {
        name: `the slowest of 100 frames while ${thread} scrolls by, against ${SMOOTH_FRAME_MS} ms`,
        ratio: slowFrame / SMOOTH_FRAME_MS,
        bound: 1,
        figures: { frame: `${slowFrame.toFixed(1)} ms` },
      },
    );
  }
  return rows;
}
