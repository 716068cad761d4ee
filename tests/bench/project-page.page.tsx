/*
 * Measures the settings view of a project in three ways: opening it with few and with many
 * threads, typing in its search, and ticking a range of rows. Both projects live in one store, so
 * the small one is also opened beside thousands of threads that it doesn't own. The openings come
 * first and unmount their roots; the search and the ranges then share one last root. Pauses
 * between the steps keep leftover work of one out of the time of the next.
 */
import { testThread } from '@vorn/client-core/threads/test-threads';
import { useStore } from '@vorn/renderer/store/app-store';
import { bindAppStore } from '@vorn/renderer/store/bound-app-store';
import { endSession, startSession } from '@vorn/renderer/store/session/running-session';
import { createRoot } from 'react-dom/client';
import { createBridgeStandIn } from '../../src/renderer/gallery/bridge-stand-in';
import { ProjectSettingsView } from '../../src/renderer/screens/project/project-settings-view';
import { least, median } from './bench-row';
import { projectRecords } from './sample-records';
import { openStore } from './thread-store';
import { nextTask, rest, until, watchFrames, watchHolds, watchSearch } from './watch-holds';
import '../../src/renderer/styles/app.css';

const ROUNDS = 5;
const RANGE = 500;
const HOUR_MS = 3_600_000;

/**
 * Returns the processor time until the first rows of a project with few and with many threads are painted, and the
 * longest that a letter in the search, and ticking a range of rows, hold the page.
 */
export default async function measure({ few, many }: { few: number; many: number }) {
  Object.assign(globalThis, { desktopBridge: createBridgeStandIn({}) });
  bindAppStore(useStore);
  const [small, large] = projectRecords();
  if (!small || !large) throw new Error('There are no projects.');
  const { store } = openStore(async (path) => (path.startsWith('/api/projects') ? { projects: [small, large] } : {}));
  startSession().store = store;
  await store.getState().fetchProjects();
  addThreads(store, small.id, few, 0);
  // Numbers go on where the small project ends: with 50 and 5000, it has threads 0 to 49 and the
  // large one 50 to 5049, so a title names one thread.
  addThreads(store, large.id, many, few);

  const view = document.body.appendChild(document.createElement('div'));
  view.style.cssText = 'position: relative; height: 900px; width: 1100px';
  const rows = () => [...view.querySelectorAll<HTMLElement>('[role=row]')];
  const open = async (projectId: string) => {
    const root = createRoot(view);
    // Recording has to run before the first mark, and the two marks enclose the one span whose
    // time is read below.
    const work = await watchFrames();
    performance.mark('bench:frame');
    root.render(<ProjectSettingsView projectId={projectId} />);
    while (rows().length === 0) await new Promise(requestAnimationFrame);
    // The animation callback runs before its frame is painted, so the second mark waits for a
    // later task. Otherwise the painting would fall outside the span.
    await nextTask();
    performance.mark('bench:frame');
    const [time = Number.NaN] = await work.end();
    return { root, time };
  };
  const times = { few: [] as number[], many: [] as number[] };
  // Taking turns between the projects lets a slow spell of the machine affect both.
  for (let round = 0; round < ROUNDS; round++) {
    for (const [which, { id }] of [['few', small] as const, ['many', large] as const]) {
      const { root, time } = await open(id);
      times[which].push(time);
      await rest(500);
      root.unmount();
    }
  }

  const { root } = await open(large.id);
  /** Threads out of view show only their names. */
  const isWhole = () => view.textContent?.includes(`Thread ${few + many - 1}`);
  await until(isWhole);
  await rest(500);
  const letter = await watchSearch(view, 'thread 4', isWhole);

  const ticked = () => useStore.getState().checkedThreadIds.size;
  // The range starts at the large project's first thread: with 50 before it, threads 50 to 549 are
  // 500 rows.
  const last = () => view.querySelector(`[role=row][aria-label="Thread ${few + RANGE - 1}"]`);
  view.querySelector<HTMLElement>('[role=grid]')?.focus();
  await rest(200);
  document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
  await until(() => ticked() === 1);
  // Each check scrolls further, until the row that ends the range is there to be clicked.
  await until(() => {
    view.querySelector('[role=grid]')?.parentElement?.scrollBy(0, 300); // brings all rows into view once
    return last();
  });
  await rest(500);
  const ranges: number[] = [];
  for (let round = 0; round < 3; round++) {
    const ticking = await watchHolds();
    // A click with Shift extends the ticks from the row that the space key ticked.
    last()?.dispatchEvent(new MouseEvent('click', { bubbles: true, shiftKey: true }));
    await until(() => ticked() === RANGE);
    await rest(500);
    ranges.push(await ticking.end());
    // Leaves one row ticked, so that each round goes from 1 to 500 again. It runs after the
    // recording has ended and isn't part of the time.
    useStore.getState().setThreadsChecked([...useStore.getState().checkedThreadIds].slice(1), false);
    await rest(500);
  }

  root.unmount();
  endSession();
  return { few: least(times.few), many: least(times.many), letter, range: median(ranges) };
}

function addThreads(
  { getState }: ReturnType<typeof openStore>['store'],
  projectId: string,
  count: number,
  from: number,
) {
  // A higher number means an hour longer without interaction, so the order by last interaction is
  // the order of the numbers.
  for (let number = from; number < from + count; number++) {
    getState().upsertThread(
      testThread(number + 1, 0, {
        title: `Thread ${number}`,
        project_id: projectId,
        last_interaction_at: new Date(Date.now() - number * HOUR_MS).toISOString(),
      }),
    );
  }
}
