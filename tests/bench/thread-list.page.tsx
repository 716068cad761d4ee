/*
 * Renders the sidebar and a conversation side by side and times how soon streamed words and typed
 * letters are painted, with a short and with a long list of threads. Each run opens a store that
 * answers from sample records, watches how long the page is held while the list is fetched, and
 * only then streams and types. Session, view and app store are cleared afterwards, so that the
 * next run starts from the same state.
 */
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { ConversationView } from '../../src/renderer/conversation/conversation-view';
import { loadMarkdown } from '../../src/renderer/markdown/markdown-view';
import { ThreadListSidebar } from '../../src/renderer/sidebar/thread-list-sidebar';
import { least, median } from './bench-row';
import { threadRecords, workspaceRecords } from './sample-records';
import { openStore } from './thread-store';
import { nextTask, rest, watchHolds } from './watch-holds';
import '../../src/renderer/styles/app.css';

const STEP = '00000000-0000-4000-8000-000000000002';
const PIECES = 40;
const ROUNDS = 3;

/**
 * Returns the milliseconds until a streamed word and a typed letter have been painted beside lists of few and of many
 * threads, and the longest that the page was held until the list was there.
 */
export default async function measure({ few, many }: { few: number; many: number }) {
  Object.assign(globalThis, {
    desktopBridge: { platform: 'linux', getDeviceId: async () => null, onPowerResume: () => () => {} },
  });
  bindAppStore(useStore);
  await loadMarkdown();
  const rounds: Record<'few' | 'many', Awaited<ReturnType<typeof work>>>[] = [];
  // Short and long lists take turns, so a slow spell of the machine is less likely to hit only one
  // of them.
  for (let round = 0; round < ROUNDS; round++) rounds.push({ few: await work(few), many: await work(many) });
  // Takes the least of three medians, since other work on the machine can only add to a time. The
  // hold is a median instead, and comes from the long list alone.
  const best = (list: 'few' | 'many') => ({
    word: least(rounds.map((round) => round[list].word)),
    key: least(rounds.map((round) => round[list].key)),
  });
  return { few: best('few'), many: best('many'), hold: median(rounds.map(({ many }) => many.hold)) };
}

async function work(count: number) {
  const times: Record<'word' | 'key', number[]> = { word: [], key: [] };
  const { store, receive } = openListStore(count);
  startSession().store = store;
  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'display: flex; height: 700px; width: 1200px';
  const root = createRoot(view);
  const threadId = threadRecords(1)[0]?.id as string;
  // Frames go to the thread that was opened last, so this one has to be open before the first
  // piece is received.
  await store.getState().openThread(threadId);
  root.render(
    <>
      <div style={{ width: 300, display: 'flex' }}>
        <ThreadListSidebar />
      </div>
      <ConversationView threadId={threadId} isActive isCovered={false} />
    </>,
  );
  // Lets the first rendering finish, so that the watch below sees only the work that the list
  // causes.
  await rest(300);
  const holds = await watchHolds();
  await Promise.all([store.getState().fetchWorkspaces(), store.getState().fetchThreads()]);
  // The list may still be rendering when the fetches are done, and that work belongs to the hold
  // too.
  await rest(300);
  const hold = await holds.end();

  const field = view.querySelector('textarea') as HTMLTextAreaElement;
  // The insert command below types into whatever has the focus.
  field.focus();
  // Words and letters alternate, so each letter is typed into a conversation whose text is still
  // growing.
  for (let piece = 0; piece < PIECES; piece++) {
    times.word.push(
      await timeToPaint(() =>
        receive(JSON.stringify({ type: 'task.stream', durable: false, event_id: STEP, chunk: 'and so on ' })),
      ),
    );
    // Unlike setting the value, this command fires an input event, so the field's own handlers run
    // as they do for a person's typing.
    times.key.push(await timeToPaint(() => document.execCommand('insertText', false, 'a')));
  }
  const isThere = () => view.textContent?.includes('and so on '.repeat(PIECES).trim());
  for (let wait = 0; !isThere(); wait++) {
    // Gives up after 100 waits of 50 ms, about 5 seconds.
    if (wait === 100) throw new Error('The text does not show.');
    await rest(50); // a busy machine draws the text in steps
  }
  // A letter that was lost would make its time meaningless, so all 40 must be in the field.
  if (field.value !== 'a'.repeat(PIECES)) throw new Error('The letters do not show.');
  root.unmount();
  view.remove();
  endSession();
  // The app store outlives the session, and what a run has left in it would carry over to the
  // next.
  useStore.setState(useStore.getInitialState());
  return { word: median(times.word), key: median(times.key), hold };
}

/** Opens a session's store for a gateway with this many threads, all without a project. */
function openListStore(count: number) {
  const tasks = threadRecords(count).map((thread) => ({ ...thread, project_id: null }));
  const workspaces = workspaceRecords(count).map((workspace) => ({ ...workspace, project_id: null }));
  return openStore(async (path, query) => {
    await rest(0); // every answer comes in a task of its own
    if (path.includes('/events')) return { events: [] };
    const offset = Number(query.get('offset'));
    // With 10 000 rows, an offset of 9900 and a limit of 500 give the last 100 rows, and an offset
    // of 10 000 gives an empty page.
    const page = <Row,>(rows: Row[]) => rows.slice(offset, offset + Number(query.get('limit')));
    if (path.startsWith('/api/workspaces')) return page(workspaces);
    return { tasks: page(tasks), jobs: [], triggers: [], children: [] };
  });
}

async function timeToPaint(change: () => void): Promise<number> {
  // Waits for an animation callback, so that each change is made just before a frame is painted
  // and not at a random moment between two.
  const start = await new Promise<number>((resolve) => requestAnimationFrame(() => resolve(performance.now())));
  change();
  await nextTask();
  return performance.now() - start;
}
