import type { BenchRow } from './bench-row';
import bridge from './bridge';
import closedTooltips from './closed-tooltips';
import codeBlocks from './code-blocks';
import deviceFiles from './device-files';
import deviceHistory from './device-history';
import folding from './folding';
import markdown from './markdown';
import openedThreads from './opened-threads';
import pageSearch from './page-search';
import pushedThread from './pushed-thread';
import recordParsing from './record-parsing';
import sessionStart from './session-start';
import startUp from './start-up';

// Each measures alone: side by side they would slow each other down.
const rows: BenchRow[] = [];
for (const measure of [
  startUp,
  bridge,
  recordParsing,
  folding,
  openedThreads,
  sessionStart,
  pushedThread,
  pageSearch,
  deviceFiles,
  deviceHistory,
  closedTooltips,
  markdown,
  codeBlocks,
])
  rows.push(...(await measure()));

if (process.argv.includes('--json')) {
  console.log(JSON.stringify(rows.map(({ name, ratio, bound }) => ({ name, ratio, bound }))));
} else {
  for (const { name, ratio, bound, figures } of rows) {
    const raw = Object.entries(figures).map(([what, value]) => `${what} ${value}`);
    console.log(`${ratio <= bound ? '✓' : '✗'} ${name}: ${ratio.toFixed(2)} (bound ${bound}) — ${raw.join(', ')}`);
  }
}
