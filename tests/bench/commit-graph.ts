import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure } from './commit-graph.page';
import { runInPage } from './run-in-page';

/** Measures the lanes beside a long history. They are computed again with every page of commits. */
export default async function commitGraph(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'commit-graph.page.ts');
  const { records, graph } = await runInPage<ReturnType<typeof measure>>(entry);
  const inMs = (time: number) => `${time.toFixed(1)} ms`;
  return [
    {
      name: 'the graph of 10 000 commits, against their records',
      ratio: graph / records,
      bound: 1,
      figures: { records: inMs(records), graph: inMs(graph) },
    },
  ];
}
