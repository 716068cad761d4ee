import { useStore } from '@vorn/renderer/store/app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { bindAppStoreForViews } from '@vorn/renderer/store/store-view';
import { createRoot } from 'react-dom/client';
import { ConversationView } from '../../src/renderer/conversation/conversation-view';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { median } from './bench-row';
import { openThreadStore } from './thread-store';
import { rest } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = '00000000-0000-4000-8000-000000000001';
const STEP = '00000000-0000-4000-8000-000000000002';
const PIECES = 60;
const ROUNDS = 3;

/** So many events make so many messages. */
const LENGTHS = { new: 0, long: 15_557 };

/** Milliseconds from the arrival of a piece of text until it has been painted, in a new thread and in a long one. */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: { getDeviceId: async () => null, onPowerResume: () => () => {} } });
  bindAppStoreForViews(useStore);
  await loadMarkdown();
  const times = { new: [] as number[], long: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    times.new.push(...(await timePieces(LENGTHS.new)));
    times.long.push(...(await timePieces(LENGTHS.long)));
  }
  return { new: median(times.new), long: median(times.long) };
}

async function timePieces(historyLength: number): Promise<number[]> {
  const { store, state, receive } = openThreadStore(historyLength);
  startSession().store = store;
  await state().openThread(THREAD);
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 700px; width: 900px';
  const root = createRoot(view);
  root.render(<ConversationView threadId={THREAD} isActive isCovered={false} />);
  await rest(500);

  const times: number[] = [];
  for (let piece = 0; piece < PIECES; piece++) {
    const start = await nextFrame();
    receive(JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' }));
    await nextTask();
    times.push(performance.now() - start);
  }
  if (!view.textContent?.includes('and so on '.repeat(PIECES).trim())) throw new Error('The text does not show.');
  root.unmount();
  view.remove();
  endSession();
  return times;
}

const nextFrame = () => new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now())));

/** Asked for in a frame, it comes once that has been painted. */
function nextTask() {
  const { port1, port2 } = new MessageChannel();
  return new Promise<void>((resolve) => {
    port1.onmessage = () => resolve();
    port2.postMessage(null);
  });
}
