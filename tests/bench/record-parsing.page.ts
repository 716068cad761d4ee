/*
 * Times two steps on the same text: `JSON.parse`, and the schemas that turn its result into
 * records. Threads, events and folder entries each go through `time`, which repeats both steps and
 * keeps their medians. The first step serves as a yardstick for the second.
 */
import { quick } from '@vorn/gateway-api/quick-schema';
import { parsePage } from '@vorn/gateway-api/read-lists';
import { VThreadSchema } from '@vorn/gateway-api/thread';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { FsListResultSchema } from '@vorn/toolbox-protocol/operations/fs-list';
import { median } from './bench-row';
import { folderEntries, historyEvents, threadRecords } from './sample-records';

const RECORDS = 10_000;
const RUNS = 9;

/** The milliseconds for parsing a JSON text, and for turning the result into records. */
export interface ParsingTimes {
  /**
   * Counts the characters of the text, which equal its bytes because the sample records are plain
   * ASCII.
   */
  bytes: number;
  json: number;
  records: number;
}

export default function measure(): { threads: ParsingTimes; events: ParsingTimes; files: ParsingTimes } {
  return {
    threads: time(
      { tasks: threadRecords(RECORDS) },
      (json) => parsePage(json, 'tasks', VThreadSchema, 'threads').items,
    ),
    events: time(historyEvents(RECORDS), (json) => (json as unknown[]).map(parseThreadEvent).filter(Boolean)),
    files: time({ variant: 'entries', entries: folderEntries(RECORDS), next_cursor: null }, (json) => {
      const listing = quick(FsListResultSchema).parse(json);
      // Another variant would give no entries, which `time` reports as an error.
      return listing.variant === 'entries' ? listing.entries : [];
    }),
  };
}

function time(reply: unknown, read: (json: unknown) => unknown[]): ParsingTimes {
  const text = JSON.stringify(reply);
  const json: number[] = [];
  const records: number[] = [];
  for (let run = 0; run < RUNS; run++) {
    globalThis.gc?.(); // so that garbage of earlier runs isn't collected in this one
    const start = performance.now();
    // Parsed anew in each run, so that the reader never gets objects that it has already seen.
    const parsed = JSON.parse(text);
    const between = performance.now();
    const { length } = read(parsed);
    json.push(between - start);
    records.push(performance.now() - between);
    // Readers may drop records that they can't parse, and dropping them would look like speed.
    if (length !== RECORDS) throw new Error(`Only ${length} of ${RECORDS} records could be read.`);
  }
  return { bytes: text.length, json: median(json), records: median(records) };
}
