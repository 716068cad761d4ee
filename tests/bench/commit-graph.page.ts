import { quick } from '@vorn/gateway-api/quick-schema';
import { GitLogPageResultSchema } from '@vorn/toolbox-protocol/operations/git-log-page';
import { assignTipRoles, toGraphViewModels } from '../../src/renderer/git/history/commit-graph';
import { least } from './bench-row';

const COMMITS = 10_000;
const RUNS = 30;

/** Returns the milliseconds for turning a device's reply into records, and for computing the lanes of the graph. */
export default function measure(): { records: number; graph: number } {
  const reply = JSON.stringify(makeLog());
  const records: number[] = [];
  const graph: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    const wire = JSON.parse(reply);
    globalThis.gc?.(); // so that garbage of earlier runs isn't collected in this one
    const start = performance.now();
    const log = quick(GitLogPageResultSchema).parse(wire);
    if (log.variant !== 'page') throw new Error('The history could not be read.');
    const between = performance.now();
    const rows = toGraphViewModels(log.commits, assignTipRoles(log.tips));
    graph.push(performance.now() - between);
    records.push(between - start);
    if (rows.at(-1)?.inputSwimlanes.length !== 6) throw new Error('The history has lost its branches.');
  }
  return { records: least(records), graph: least(graph) };
}

/**
 * Makes a history, newest first. Every tenth commit merges a branch that began some thirty commits earlier, so a few
 * lanes run side by side.
 */
function makeLog() {
  const oid = (number: number) => (Math.imul(number + 1, 0x9e3779b1) >>> 0).toString(16).padStart(8, '0').repeat(5);
  const at = '2026-05-19T16:52:00+02:00';
  const commits = Array.from({ length: COMMITS }, (_, number) => ({
    oid: oid(number),
    parents: [number + (number % 5) + 1, ...(number % 10 === 0 ? [number + 33] : [])].map(oid),
    ...{ author_name: 'Ada', author_email: 'ada@example.com', authored_at: at, committed_at: at },
    subject: `Commit ${number}, and what it changes`,
    refs: number % 100 === 0 ? [{ name: `v${number}`, kind: 'tag' }] : [],
  }));
  const tips = [{ name: 'v0', oid: oid(0) }];
  return { variant: 'page', root: '/work', commits, head_oid: oid(0), next_cursor: null, tips };
}
