/*
 * Times four tasks in the same page: parsing a history, folding its events into rows, copying a
 * large map of messages, and receiving streamed pieces in a store that holds those messages. The
 * first and the third are yardsticks for the second and the fourth. The store is filled and the
 * events are parsed before the timing starts.
 */
import { ThreadFeedReducer } from '@vorn/client-core/feed/feed-reducer';
import type { MessageRows } from '@vorn/client-core/feed/message-rows';
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { systemClock } from '@vorn/gateway-api/clock';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { median } from './bench-row';
import { historyEvents } from './sample-records';
import { openThreadStore } from './thread-store';

const EVENTS = 10_000;
/** This many events make 5000 messages. */
const LONG_THREAD_EVENTS = 15_557;
/**
 * The times of copying and streaming are for 100 turns, so 0.5 ms stands for 5 µs each.
 */
const PIECES = 100;
const RUNS = 50;

const THREAD = '00000000-0000-4000-8000-000000000001';
const STEP = '00000000-0000-4000-8000-000000000002';

/** Returns the milliseconds that each task takes. */
export default async function measure() {
  const history = historyEvents(EVENTS);
  const events = history.flatMap((event) => parseThreadEvent(event) ?? []);

  const { state, receive } = openThreadStore(LONG_THREAD_EVENTS);
  await state().openThread(THREAD);
  const messages = selectThreadMessages(state(), THREAD);
  // Every piece carries the same event id, and the text is made once, so that building it isn't
  // timed.
  const piece = JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' });

  const times = timeInTurns({
    parse: () => history.map(parseThreadEvent),
    fold() {
      // A new reducer and an empty map for each run make every run fold the whole history.
      const reducer = new ThreadFeedReducer(THREAD, () => false, systemClock);
      const rows: MessageRows = new Map();
      for (const event of events) reducer.reduce(event, rows);
      return rows;
    },
    copyMessages() {
      let copy = messages;
      for (let n = 0; n < PIECES; n++) copy = new Map(copy);
      return copy;
    },
    streamPieces() {
      for (let n = 0; n < PIECES; n++) receive(piece);
    },
  });
  // Checks the snapshot from before the streaming for its 5000 messages, and the current state for
  // the streamed one. Otherwise the copies or the pieces might have cost little because there was
  // nothing to do.
  if (messages?.size !== 5000 || !selectThreadMessages(state(), THREAD)?.has(STEP)) throw new Error('Not as planned.');
  return times;
}

/**
 * Runs the tasks in turns, so that a busy machine slows all of them. No garbage is collected in between, so each task
 * pays for its own.
 */
function timeInTurns<Name extends string>(tasks: Record<Name, () => unknown>): Record<Name, number> {
  const names = Object.keys(tasks) as Name[];
  const times = names.map((): number[] => []);
  for (let run = 0; run < RUNS; run++) {
    names.forEach((name, index) => {
      const start = performance.now();
      tasks[name]();
      times[index]?.push(performance.now() - start);
    });
  }
  return Object.fromEntries(names.map((name, index) => [name, median(times[index] ?? [])])) as Record<Name, number>;
}
