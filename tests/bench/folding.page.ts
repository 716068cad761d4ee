import { ThreadFeedReducer } from '@vorn/client-core/feed/feed-reducer';
import type { MessageRows } from '@vorn/client-core/feed/message-rows';
import { systemClock } from '@vorn/gateway-api/clock';
import { parseThreadEvent, type ThreadEvent } from '@vorn/gateway-api/thread-events';
import { historyEvents } from './sample-records';

const EVENTS = 10_000;
const MESSAGES = 5000;
const PIECES = 100;
const RUNS = 25;

/** Milliseconds. */
export interface FoldingTimes {
  parse: number;
  fold: number;
  copyMessages: number;
  streamPiece: number;
}

export default function measure(): FoldingTimes {
  const history = historyEvents(EVENTS);
  const events = history.flatMap((event) => parseThreadEvent(event) ?? []);
  const longThread = fold(events.slice(0, 1));
  const [message] = longThread.values();
  for (let seq = 1; message && longThread.size < MESSAGES; seq++) longThread.set(`${seq}`, { ...message, seq });

  return {
    parse: time(() => history.map(parseThreadEvent)),
    fold: time(() => fold(events)),
    copyMessages: time(() => {
      let rows = longThread;
      for (let piece = 0; piece < PIECES; piece++) rows = new Map(rows);
      return rows;
    }),
    streamPiece: time(() => {
      const reducer = createReducer();
      let rows = longThread;
      for (let piece = 0; piece < PIECES; piece++) {
        rows = new Map(rows);
        reducer.reduce({ type: 'task.stream', durable: false, event_id: 'step', chunk: 'and so on ' }, rows);
      }
      return rows;
    }),
  };
}

function fold(events: readonly ThreadEvent[]): MessageRows {
  const reducer = createReducer();
  const rows: MessageRows = new Map();
  for (const event of events) reducer.reduce(event, rows);
  return rows;
}

function createReducer() {
  return new ThreadFeedReducer('thread', () => false, systemClock);
}

/** Each task is repeated alone, so that it pays for its own garbage and no other; the quickest run was disturbed least. */
function time(task: () => unknown): number {
  const times = Array.from({ length: RUNS }, () => {
    const start = performance.now();
    task();
    return performance.now() - start;
  });
  return Math.min(...times);
}
