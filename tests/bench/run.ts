/*
 * Runs the benchmarks in a fixed order, gathers their rows and prints them at the end, as JSON or
 * as a table. If one of them throws, the run stops and nothing is printed.
 */
import archivedThreads from './archived-threads';
import type { BenchRow } from './bench-row';
import bridge from './bridge';
import closedTooltips from './closed-tooltips';
import codeBlocks from './code-blocks';
import commitGraph from './commit-graph';
import connectorCards from './connector-cards';
import deviceFiles from './device-files';
import deviceHistory from './device-history';
import editedDiff from './edited-diff';
import finishedJobs from './finished-jobs';
import folding from './folding';
import hiddenTabs from './hidden-tabs';
import jobOutput from './job-output';
import longTranscript from './long-transcript';
import markdown from './markdown';
import oddAnswers from './odd-answers';
import openedFiles from './opened-files';
import openedThreads from './opened-threads';
import pageSearch from './page-search';
import pluginsPage from './plugins-page';
import projectPage from './project-page';
import pushedThread from './pushed-thread';
import recordParsing from './record-parsing';
import sessionStart from './session-start';
import startUp from './start-up';
import streamedText from './streamed-text';
import threadList from './thread-list';
import typedLetters from './typed-letters';

// One after the other, since they would slow each other down.
const rows: BenchRow[] = [];
for (const measure of [
  startUp,
  bridge,
  recordParsing,
  folding,
  streamedText,
  hiddenTabs,
  longTranscript,
  connectorCards,
  oddAnswers,
  openedThreads,
  sessionStart,
  pushedThread,
  pageSearch,
  deviceFiles,
  deviceHistory,
  commitGraph,
  closedTooltips,
  markdown,
  codeBlocks,
  threadList,
  projectPage,
  pluginsPage,
  archivedThreads,
  typedLetters,
  openedFiles,
  editedDiff,
  finishedJobs,
  jobOutput,
])
  rows.push(...(await measure()));

if (process.argv.includes('--json')) {
  // The figures are left out, as they are texts for people to read.
  console.log(JSON.stringify(rows.map(({ name, ratio, bound }) => ({ name, ratio, bound }))));
} else {
  // The unrounded ratio is compared, so 1.204 against 1.2 fails although it is printed as 1.20. A
  // ratio that is `NaN` fails too.
  const lines = rows.map(({ name, ratio, bound, figures }) => [
    ratio <= bound ? '✓' : '✗',
    name,
    ratio.toFixed(2),
    String(bound),
    Object.entries(figures)
      .map(([what, value]) => `${what} ${value}`)
      .join(', '),
  ]);
  const table = [['', 'benchmark', 'ratio', 'bound', 'made from'], ...lines];
  // The last column gets no width: nothing follows it, so padding would only add blanks at the end
  // of the lines.
  const widths = [0, 1, 2, 3].map((column) => Math.max(...table.map((line) => line[column]?.length ?? 0)));
  for (const line of table) console.log(line.map((cell, column) => cell.padEnd(widths[column] ?? 0)).join('  '));
}
