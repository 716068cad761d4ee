/*
 * Times, inside the page, how long pieces of streamed text take to be painted in a conversation
 * view, once in an empty thread and twice below 5000 rows. For each thread, a store with a
 * prepared history takes the place of the running session's own, the view is rendered and left to
 * settle, and then pieces are fed in one by one. Everything is taken down again before the next
 * thread has its turn.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { ConversationView } from '../../src/renderer/conversation/conversation-view';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { median } from './bench-row';
import { rowEvents } from './sample-records';
import { openHistoryStore } from './thread-store';
import { nextTask, paintedRows, rest } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = '00000000-0000-4000-8000-000000000001';
/**
 * Every piece carries this id, and the check at the end expects them as one continuous text.
 */
const STEP = '00000000-0000-4000-8000-000000000002';
const PIECES = 60;
const ROUNDS = 2;

/** How many rows each thread has at first, and in how many turns. */
const THREADS = { new: { rows: 0, turns: 1 }, turns: { rows: 5000, turns: 100 }, turn: { rows: 5000, turns: 1 } };

/**
 * Returns the milliseconds from the arrival of a piece of text until it has been painted, in a new thread and in long
 * ones.
 */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: { getDeviceId: async () => null, onPowerResume: () => () => {} } });
  bindAppStore(useStore);
  await loadMarkdown();
  const times = { new: [] as number[], turns: [] as number[], turn: [] as number[] };
  // The three threads take turns in each round, so a machine that slows down for a while affects
  // them alike. Each median comes from 2 × 60 = 120 times.
  for (let round = 0; round < ROUNDS; round++) {
    for (const thread of ['new', 'turns', 'turn'] as const) times[thread].push(...(await timePieces(THREADS[thread])));
  }
  return { new: median(times.new), turns: median(times.turns), turn: median(times.turn) };
}

async function timePieces({ rows, turns }: { rows: number; turns: number }): Promise<number[]> {
  const history = rows === 0 ? [] : rowEvents(rows, turns);
  const { store, state, receive } = openHistoryStore(() => history);
  // Done before the view is rendered, so that it shows the prepared history from the start.
  startSession().store = store;
  await state().openThread(THREAD);
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 700px; width: 900px';
  const root = createRoot(view);
  root.render(<ConversationView threadId={THREAD} isActive isCovered={false} />);
  // The first rendering of up to 5000 rows must be over before the clock starts, or it would count
  // towards the first pieces.
  await paintedRows(view, rows);
  await rest(500);

  const times: number[] = [];
  for (let piece = 0; piece < PIECES; piece++) {
    // The code after this await runs right after the animation callback and before the browser
    // paints that frame, so each piece arrives at the same point of a frame.
    const start = await nextFrame();
    receive(JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' }));
    await nextTask();
    times.push(performance.now() - start);
  }
  const isThere = () => view.textContent?.includes('and so on '.repeat(PIECES).trim());
  for (let wait = 0; !isThere(); wait++) {
    // Gives up after 300 waits of 100 ms, about 30 seconds.
    if (wait === 300) throw new Error('The text does not show.');
    await rest(100); // text is shown more slowly than it arrives
  }
  root.unmount();
  view.remove();
  endSession();
  return times;
}

const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now())));
