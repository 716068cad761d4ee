/*
 * Makes a row for each kind of reply, with the time of `JSON.parse` as the unit, so that the
 * bounds hold on fast and slow machines alike.
 */
import { join } from 'node:path';
import type { BenchRow } from './bench-row';
import type { default as measure, ParsingTimes } from './record-parsing.page';
import { runInPage } from './run-in-page';

/** Compares turning the replies of gateway and devices into records with parsing the same bytes as JSON. */
export default async function recordParsing(): Promise<BenchRow[]> {
  const entry = join(import.meta.dirname, 'record-parsing.page.ts');
  const { threads, events, files } = await runInPage<ReturnType<typeof measure>>(entry);
  return [
    toRow('10 000 threads into records', threads, 6),
    toRow('10 000 events of a history into records', events, 3),
    toRow('10 000 entries of a folder into records', files, 3),
  ];
}

/**
 * If parsing the text takes 20 ms and making the records 50 ms, the ratio is 2.5, which passes a
 * bound of 3.
 */
function toRow(name: string, { bytes, json, records }: ParsingTimes, bound: number): BenchRow {
  return {
    name,
    ratio: records / json,
    bound,
    figures: {
      size: `${(bytes / 1e6).toFixed(1)} MB`,
      'JSON.parse': `${json.toFixed(1)} ms`,
      records: `${records.toFixed(1)} ms`,
    },
  };
}
