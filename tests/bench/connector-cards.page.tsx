/*
 * Compares opening a thread full of closed pull request cards with opening one that has as many
 * plain file reads. Both histories come from the same generator and differ only in the tool that
 * each call uses, so the difference in time is that of the cards. Each opening gets its own store
 * and session, is timed between two performance marks, and is torn down before the next.
 */
import { pullRequestRow } from '@vorn/gateway/agent/cards/github';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { MountedThreads } from '../../src/renderer/window/mounted-threads';
import { least } from './bench-row';
import { historyEvents, type SampleTool } from './sample-records';
import { openHistoryStore } from './thread-store';
import { paintedRows, rest, watchFrames } from './watch-holds';
import '../../src/renderer/styles/app.css';

const OPENINGS = 5;
const CALLS = 200;
const ROWS = 50;

const list = (n: number): SampleTool => {
  // The numbers run on from call to call: n = 3 gives 150 to 199, so calls with different n never
  // list the same pull request.
  const items = Array.from({ length: ROWS }, (_, index) =>
    pullRequestRow(0, { number: n * ROWS + index, title: `Mend path ${index}`, author: 'robin-maas', age: index }),
  );
  const tool = 'mcp_github_list_pull_requests';
  const args = { owner: 'example', repo: `map-${n}` };
  return ['call_tool', { tool_name: tool, args }, { type: 'mcp_structured', tool, structured: { items } }];
};
/**
 * The plain call to compare with, which has a short path and no structured result.
 */
const file = (n: number): SampleTool => ['read_file', { path: `src/${n}.ts` }, { type: 'string' }];

/** Makes a history that ends with the user's next message, so that the cards before it are closed. */
const historyOf = (toolOf: (n: number) => SampleTool) => historyEvents(4 * CALLS + 5, CALLS, toolOf);

/** Returns the milliseconds of processor time until a whole thread has been fetched and painted. */
export default async function measure() {
  Object.assign(globalThis, {
    desktopBridge: { platform: 'linux', getDeviceId: async () => null, onPowerResume: () => () => {} },
  });
  bindAppStore(useStore);
  await loadMarkdown();
  const times = { cards: [] as number[], rows: [] as number[] };
  for (let opening = 0; opening < OPENINGS; opening++) {
    // The two kinds take turns, so that a slow spell of the machine is likely to touch both. The
    // least of the five openings then leaves out the slower first ones.
    times.cards.push(await timeOpening(historyOf(list)));
    times.rows.push(await timeOpening(historyOf(file)));
  }
  return { cards: least(times.cards), rows: least(times.rows) };
}

async function timeOpening(history: ReturnType<typeof historyOf>) {
  const { store, state } = openHistoryStore(() => history);
  startSession().store = store;
  const threadId = '00000000-0000-4000-8000-000000000001';
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'position: relative; height: 700px; width: 900px';
  const root = createRoot(view);
  const frames = await watchFrames();
  // This mark starts the measured stretch. It comes after the root and the store are made, so only
  // fetching and painting the thread follow it.
  performance.mark('bench:frame');
  await state().openThread(threadId);
  root.render(<MountedThreads threadId={threadId} isShown isCovered={false} />);
  await paintedRows(view, CALLS);
  // Work that goes on after the rows have appeared still falls before the closing mark.
  await rest(100);
  performance.mark('bench:frame');
  const [time = Number.NaN] = await frames.end();
  // An open card would draw its 50 rows, and the time would no longer be that of closed cards.
  if (view.querySelector('button[aria-expanded=true]')) throw new Error('A card is open.');
  root.unmount();
  view.remove();
  endSession();
  return time;
}
