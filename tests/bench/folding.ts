import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './folding.page';
import { runInPage } from './run-in-page';

/** Measures what it costs to show a thread's history, and to add each piece of text that the agent writes. */
export default async function folding(): Promise<BenchRow[]> {
  const times = await runInPage<ReturnType<typeof measure>>(join(import.meta.dirname, 'folding.page.ts'));
  const { parse, fold, copyMessages, streamPieces } = times;
  return [
    {
      name: '10 000 events of a history into rows, against reading them',
      ratio: fold / parse,
      bound: 0.5,
      figures: { 'reading the events': `${parse.toFixed(1)} ms`, folding: `${fold.toFixed(1)} ms` },
    },
    {
      name: 'taking in a streamed piece of text among 5000 messages, against copying their map',
      ratio: streamPieces / copyMessages,
      bound: 2,
      figures: {
        'copying the messages': `${(copyMessages * 10).toFixed(0)} µs`,
        'taking it in': `${(streamPieces * 10).toFixed(0)} µs`,
      },
    },
  ];
}
