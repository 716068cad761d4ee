/*
 * Streams text into a conversation frame by frame, with the side panel at its home, and compares
 * the frames when ten tabs are hidden behind that home with those when none are open. The same
 * jobs, subagents, timer and automation are in the store both times, so only the tabs differ. Each
 * call of timeFrames builds its own store, session and view, and takes them down again, while the
 * app's store is shared by all the calls.
 */
import { testThread } from '@vorn/client-core/threads/test-threads';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { ConversationView } from '../../src/renderer/conversation/conversation-view';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { sampleAutomation, sampleJob, sampleTimer } from '../../src/renderer/side-panel/rows/sample-work';
import { SidePanelBody } from '../../src/renderer/side-panel/side-panel-body';
import type { SidePanelContent } from '../../src/renderer/store/side-panel/side-panel-content';
import { rowEvents } from './sample-records';
import { openTextDevice } from './text-device';
import { openHistoryStore } from './thread-store';
import { paintedRows, rest, until, watchFrames } from './watch-holds';
import '../../src/renderer/styles/app.css';

const THREAD = '00000000-0000-4000-8000-000000000001';
const STEP = '00000000-0000-4000-8000-0000000000ff';
const ROWS = 200;
const FRAMES = 200;
const ROUNDS = 2;
const LINE_MS = 50;

/** Returns the processor time of each frame in which the agent writes, without any tabs and beside ten hidden ones. */
export default async function measure() {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({ detectEditors: async () => [] }) });
  bindAppStore(useStore);
  openTextDevice(() => '');
  await loadMarkdown();
  await timeFrames(true); // the first run is slower
  const times = { without: [] as number[], beside: [] as number[] };
  for (let round = 0; round < ROUNDS; round++) {
    // The two cases alternate, so that a change in the machine's load doesn't fall on one of them
    // alone.
    times.without.push(...(await timeFrames(false)));
    times.beside.push(...(await timeFrames(true)));
  }
  return times;
}

async function timeFrames(hasTabs: boolean): Promise<number[]> {
  const history = rowEvents(ROWS, 10);
  let printed = 0;
  const { store, state, receive } = openHistoryStore(
    () => history,
    undefined,
    async function* (_, signal) {
      for (let offset = 0; !signal?.aborted; printed++) {
        const text = `\u001b[32mline\u001b[0m ${printed}\n`;
        yield new TextEncoder().encode(`${JSON.stringify({ offset, text })}\n`);
        offset += text.length;
        await rest(LINE_MS);
      }
    },
  );
  startSession().store = store;
  const contents = addWork(store);

  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: grid; grid-template-columns: 900px 400px; height: 700px';
  const root = createRoot(view);
  // Rendering is synchronous here, so the elements are in the document when draw returns. Without
  // a thread the first column stays empty, but its element is there.
  const draw = (threadId: string | null) =>
    flushSync(() =>
      root.render(
        <>
          <div style={{ height: 700 }}>
            {threadId && <ConversationView threadId={threadId} isActive isCovered={false} />}
          </div>
          <div className="flex h-full flex-col">
            <SidePanelBody threadId={THREAD} />
          </div>
        </>,
      ),
    );
  draw(null);
  const { setSidePanelOpen, openSidePanelTab, goSidePanelHome, closeSidePanelTab } = useStore.getState();
  setSidePanelOpen(THREAD, true);
  const tabs: string[] = [];
  for (const content of hasTabs ? contents : []) {
    tabs.push(openSidePanelTab(THREAD, content, content.kind));
    // Gives each tab time to load its content while it is in front, before the next one covers it.
    await rest(500);
  }
  goSidePanelHome(THREAD);
  // Makes sure that the hidden tabs are still mounted and that a running job has printed. The
  // count rises only after a line has been taken and the pause is over, so above 0 means that
  // output flows.
  if (hasTabs) await until(() => view.querySelectorAll('[role=tabpanel]').length >= contents.length && printed > 0);

  await state().openThread(THREAD);
  draw(THREAD);
  const conversation = view.firstElementChild as Element;
  await paintedRows(conversation, ROWS);
  await rest(500);
  const frames = await watchFrames();
  for (let frame = 0; frame < FRAMES; frame++) {
    await new Promise(requestAnimationFrame);
    // The mark comes before the piece, so the work that a piece causes falls between its own mark
    // and the next.
    performance.mark('bench:frame');
    receive(JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' }));
  }
  const times = await frames.end();
  // Two pieces in a row in the text prove that the conversation showed what was streamed. This
  // waits until after the timing, so that the search doesn't add to the frames.
  await until(() => conversation.textContent?.includes('and so on and so on'));
  root.unmount();
  view.remove();
  // The tabs are in the app's store, which the next call uses too, so they are closed here for it
  // to start without them.
  for (const tab of tabs) closeSidePanelTab(THREAD, tab);
  endSession();
  return times;
}

/** Gives the thread jobs, timers and subagents. Two jobs are running. Returns the tabs that show them. */
function addWork({ getState, setState }: ReturnType<typeof openHistoryStore>['store']): SidePanelContent[] {
  const { upsertThread, upsertJob } = getState();
  upsertThread(testThread(1, 0));
  const subagents = [2, 3, 4, 5].map((number) => testThread(number, 0, { kind: 'subagent', parent_task_id: THREAD }));
  for (const subagent of subagents) upsertThread(subagent);
  const running = { originThreadId: THREAD, status: 'running', endedAt: null } as const;
  // Within this callback, rest is the job's own settings and hides the imported function of that
  // name. The last two jobs get no settings and keep what sampleJob gives them.
  const jobs = [running, running, {}, {}].map((rest, index) => sampleJob(`job ${index}`, rest));
  for (const job of jobs) upsertJob(job);
  // The timer is due in 9 000 000 ms, which is two and a half hours, so it stays ahead during the
  // run.
  const timer = sampleTimer('Tides', new Date(Date.now() + 9e6).toISOString());
  const automation = sampleAutomation('Feed');
  setState({ triggers: [timer], automations: [automation] });
  // Four jobs, four subagents, a timer and an automation make the ten tabs.
  return [
    ...jobs.map(({ id }) => ({ kind: 'job', jobId: id }) as const),
    ...subagents.map(({ id }) => ({ kind: 'subagent', childId: id }) as const),
    { kind: 'timer', triggerId: timer.id },
    { kind: 'automation', automationId: automation.id },
  ];
}
