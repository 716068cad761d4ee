import { idOf, wireThread } from '@vorn/client-core/threads/test-threads';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { SettingsView } from '../../src/renderer/settings/settings-view';
import { openStore } from './thread-store';
import { rest, until, watchSearch } from './watch-holds';
import '../../src/renderer/styles/app.css';

const HOUR_MS = 3_600_000;
const PROMPT = 'Look at the timetable of the ferry, and say what would change if it left a quarter of an hour later. ';

/**
 * Returns the longest that a letter in the search holds the page, with this many archived threads, two in each
 * workspace.
 */
export default async function measure({ count }: { count: number }) {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({}) });
  bindAppStore(useStore);
  const archive = Array.from({ length: count }, (_, index) => threadRecord(index + 1));
  const { store } = openStore(async (_, query) => {
    const offset = Number(query.get('offset'));
    return { tasks: archive.slice(offset, offset + Number(query.get('limit'))), total_count: count };
  });
  startSession().store = store;
  await store.getState().fetchArchivedThreads();
  while (store.getState().archivedHasMore) await store.getState().loadMoreArchivedThreads();

  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'position: relative; height: 900px; width: 1100px';
  const root = createRoot(view);
  root.render(<SettingsView tab="archived" />);
  /** Threads out of view show only their names. */
  const isWhole = () => view.textContent?.includes(`Thread ${count}`);
  await until(isWhole);
  await rest(500);

  const hold = await watchSearch(view, 'thread 4', isWhole);
  root.unmount();
  endSession();
  return hold;
}

const threadRecord = (number: number) =>
  wireThread(number, 0, {
    title: `Thread ${number}`,
    prompt: PROMPT.repeat(10),
    archived: true,
    workspace_id: idOf(number + (number % 2)),
    last_interaction_at: new Date(Date.now() - number * HOUR_MS).toISOString(),
  });
