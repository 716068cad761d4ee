/*
 * Renders a short and a long thread from made-up histories and times how soon they show. Both are
 * loaded into one store first, so the times cover drawing and not loading. Openings use a fresh
 * window each time, while returns, the hold and the scrolling share one window that stays open.
 * The order matters there: the long thread has to be painted in full before the returns and the
 * scrolling are measured.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { MountedThreads } from '../../src/renderer/window/mounted-threads';
import { least } from './bench-row';
import { rowEvents } from './sample-records';
import { openHistoryStore } from './thread-store';
import { nextTask, paintedRows, rest, watchFrames, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const OPENINGS = 9;
const RETURNS = 9;
const FRAMES = 300;
const PIXELS_A_FRAME = 250;

const SHORT = '00000000-0000-4000-8000-000000000001';
const LONG = '00000000-0000-4000-8000-000000000002';

/**
 * Returns the milliseconds until threads of 50 and of 5000 rows show their end, when they are opened and when the user
 * comes back to them. For the long one, it also returns the longest hold while the rest is painted, and the slowest of
 * a hundred frames while it scrolls.
 */
export default async function measure({ turns }: { turns: number }) {
  Object.assign(globalThis, {
    desktopBridge: { platform: 'linux', getDeviceId: async () => null, onPowerResume: () => () => {} },
  });
  bindAppStore(useStore);
  await loadMarkdown();
  const histories = new Map([
    [SHORT, rowEvents(50, 1)],
    [LONG, rowEvents(5000, turns)],
  ]);
  const { store, state } = openHistoryStore((id) => histories.get(id) ?? []);
  startSession().store = store;
  for (const threadId of histories.keys()) await state().openThread(threadId);

  const opened = { short: [] as number[], long: [] as number[] };
  for (let time = 0; time < OPENINGS; time++) {
    // Short and long take turns, so a slow spell of the machine is likely to touch both.
    for (const [length, threadId] of [
      ['short', SHORT],
      ['long', LONG],
    ] as const) {
      const window = openWindow();
      const time = await window.show(threadId);
      // Without this check, a view that stays blank would count as a very quick one.
      if (!window.view.querySelector('[data-row]')) throw new Error('The end does not show.');
      window.close();
      opened[length].push(time);
    }
  }

  const { view, show, close } = openWindow();
  await show(SHORT);
  await show(LONG);
  // The long thread's show has returned by now, so the watch covers what is painted after its
  // first view, up to row 5000.
  const holds = await watchHolds();
  await paintedRows(view, 5000);
  const hold = await holds.end();

  const returned = { short: [] as number[], long: [] as number[] };
  for (let time = 0; time < RETURNS; time++) {
    // The long thread is on screen when a round begins and again when it ends, so both calls
    // switch threads.
    returned.short.push(await show(SHORT));
    returned.long.push(await show(LONG));
  }

  // The scroll below covers 300 × 250 = 75,000 pixels, so only an element with taller content will
  // do.
  const scroller = [...view.querySelectorAll('*')].find(({ scrollHeight }) => scrollHeight > FRAMES * PIXELS_A_FRAME);
  if (!scroller) throw new Error('Nothing scrolls.');
  const frames = await watchFrames();
  for (let frame = 0; frame < FRAMES; frame++) {
    await new Promise(requestAnimationFrame);
    performance.mark('bench:frame');
    scroller.scrollTop -= PIXELS_A_FRAME;
  }
  // Sorted upwards, 300 times yield index 297 below, so two may be slower without counting. An
  // empty list yields NaN.
  const times = (await frames.end()).toSorted((a, b) => a - b);
  close();
  endSession();
  return {
    opened: { short: least(opened.short), long: least(opened.long) },
    returned: { short: least(returned.short), long: least(returned.long) },
    hold,
    slowFrame: times[Math.floor(times.length * 0.99)] ?? Number.NaN,
  };
}

function openWindow() {
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'position: relative; height: 700px; width: 900px';
  const root = createRoot(view);
  return {
    view,
    /** Shows a thread, and returns the milliseconds until it has been painted. */
    async show(threadId: string) {
      await rest(50);
      // The clock starts inside an animation frame, and flushSync finishes the render within it,
      // so the wait for the next frame is not part of the time.
      const start = await new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now())));
      flushSync(() => root.render(<MountedThreads threadId={threadId} isShown isCovered={false} />));
      await nextTask();
      return performance.now() - start;
    },
    close() {
      root.unmount();
      view.remove();
    },
  };
}
