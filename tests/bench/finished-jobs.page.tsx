/*
 * Fills a store with one thread and 2000 finished jobs that belong to it, shows the side panel of
 * that thread, and clicks the button that unfolds the finished ones. The session's store and the
 * open panel are set up before the first render. Only the stretch from just before the click until
 * the awaited job is in the text is watched for holds.
 */
import { idOf, testThread } from '@vorn/client-core/threads/test-threads';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { sampleJob } from '../../src/renderer/side-panel/rows/sample-work';
import { SidePanelBody } from '../../src/renderer/side-panel/side-panel-body';
import { openHistoryStore } from './thread-store';
import { rest, until, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = idOf(1);
const JOBS = 2000;
const OUTCOMES = ['completed', 'failed', 'cancelled'] as const;

/** Returns the longest that opening the list of finished jobs, in the side panel's home, holds the page. */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({ detectEditors: async () => [] }) });
  bindAppStore(useStore);
  const { store } = openHistoryStore(() => []);
  startSession().store = store;
  store.getState().upsertThread(testThread(1, 0));
  // The outcomes take turns: day 0 is completed, day 1 failed, day 2 cancelled, and day 1999
  // failed again.
  for (let day = 0; day < JOBS; day++) store.getState().upsertJob(jobOf(day));
  useStore.getState().setSidePanelOpen(THREAD, true);
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; flex-direction: column; height: 900px; width: 480px';
  const root = createRoot(view);
  root.render(<SidePanelBody threadId={THREAD} />);
  // Looks the button up anew at each call, so a button that React has replaced in the meantime
  // isn't clicked.
  const toggle = () => [...document.querySelectorAll('button')].find((button) => button.textContent === 'Completed');
  await until(toggle);
  // Lets the work of the first render end, so that it isn't counted as part of the opening.
  await rest(500);
  const opening = await watchHolds();
  toggle()?.click();
  await until(() => view.textContent?.includes(`--day ${JOBS - 1}`));
  const opened = await opening.end();
  root.unmount();
  endSession();
  return opened;
}

function jobOf(day: number) {
  const status = OUTCOMES[day % OUTCOMES.length];
  // The inner part is taken out so that its target can be replaced while its other fields are
  // kept.
  const { inner, ...job } = sampleJob(`npm run import:stops -- --day ${day}`, { originThreadId: THREAD, status });
  return { ...job, inner: { ...inner, target: { type: 'single', device_id: THREAD } as const } };
}
