/*
 * Checks how changes of threads show in the window: which tabs close or move, which notices
 * appear, what stays ticked and what Undo brings back. Each test opens a window with three threads
 * in tabs, calls the window's actions or feeds changes in through the session's state and events,
 * then reads tabs and toast titles. The gateway is a function that can refuse chosen paths or hold
 * back its answers, which covers partial failures and answers that come too late.
 */
import { awaitedAnswer, refusal } from '@vorn/client-core/sending/test-sending';
import { idOf, testThread, timeOf, wireThread } from '@vorn/client-core/threads/test-threads';
import { selectThreadsDeletedWith } from '@vorn/client-core/threads/thread-selectors';
import { VProjectSchema } from '@vorn/gateway-api/projects';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { endSession } from '../session/running-session';
import { openTestWindow } from '../test-window';

/** Clicks an action of a toast. */
function clickAction(window: ReturnType<typeof openTestWindow>, toastId: string, label: string) {
  const action = window.toast(toastId)?.actions?.find((one) => one.label === label);
  if (!action) throw new Error(`The toast ${toastId} offers no ${label}.`);
  action.onClick();
  // An action's callback is called directly here, so the helper takes the toast away itself.
  window.app().removeToast(toastId);
}

const [A, B, C] = [1, 2, 3].map(idOf) as [string, string, string];
/**
 * UNKNOWN is never added to the session's projects, which leaves a move to it without a name to
 * show.
 */
const [HERE, THERE, UNKNOWN] = [91, 92, 93].map(idOf) as [string, string, string];
const WORKSPACE = idOf(81);
const project = (id: string, name: string) => VProjectSchema.parse({ id, name, updated_at: '2026-01-01', devices: [] });

const wireWorkspace = (fields: object) => ({ id: WORKSPACE, status: 'active', updated_at: timeOf(99), ...fields });

// Each refusal is logged.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  vi.restoreAllMocks();
});

/** A window with a tab for each of three threads. The gateway refuses requests about `refused`. */
function openThreads({ refused, wait }: { refused?: string; wait?: Promise<unknown> } = {}) {
  // The threads start at second 1, and each answered PATCH counts one further, so the first answer
  // carries second 2 and is newer than what the store holds.
  let second = 1;
  const window = openTestWindow({
    threads: [1, 2, 3].map((number) => testThread(number, second)),
    // The order of the checks counts: a held answer waits first, then a refusal wins over any
    // reply. Workspace moves get their own fields echoed, and requests other than PATCH get an
    // empty record.
    async answer({ method, path, body }) {
      await wait;
      if (refused && path.includes(refused)) throw refusal(500);
      if (path.endsWith('/project')) return wireWorkspace(Object(body));
      if (method !== 'PATCH') return {};
      second += 1;
      // Turns the id in the path back into the number of its test thread: B is at index 1, so it
      // becomes thread 2.
      return { task: wireThread([A, B, C].findIndex((id) => path.includes(id)) + 1, second, Object(body)) };
    },
  });
  // The spaces around ' Here ' are there on purpose: the notices are expected to show the name
  // trimmed.
  window.setDomain({ projects: [project(HERE, ' Here '), project(THERE, '')] });
  for (const id of [A, B, C]) window.app().openPage({ type: 'thread', id });
  const { app, domain } = window;
  // The default covers a group that does not exist: looking it up gives undefined, which then
  // reads as a group without tabs.
  const tabIds = ({ tabs }: { tabs: ReturnType<typeof app>['tabs'] } = { tabs: [] }) =>
    tabs.flatMap(({ page }) => (page.type === 'thread' ? [page.id] : []));
  return {
    ...window,
    /** Returns the threads in the tabs of the visible group, or of another. */
    tabs: (groupKey?: string) => tabIds(groupKey === undefined ? app() : app().tabGroupsByKey[groupKey]),
    titles: () => app().toasts.map(({ title }) => title),
    // Sorted, so that the tests do not depend on the order of threads in the store.
    archived: () =>
      domain()
        .threads.flatMap(({ id, archived }) => (archived ? [id] : []))
        .toSorted(),
    projectOf: (threadId: string) => domain().threads.find(({ id }) => id === threadId)?.projectId,
  };
}

test('batches that are archived one after the other share a notice, and one Undo restores them all', async () => {
  const window = openThreads();
  const { app, tabs, titles, archived } = window;
  app().setThreadsChecked([A, B], true);
  await app().bulkArchiveThreads([A, B]);
  expect(app().checkedThreadIds.size).toBe(0);
  app().setThreadsChecked([C], true);
  // B is in both batches but counts once: A and B, then B and C, make 3 threads and not 4.
  await app().bulkArchiveThreads([B, C]);
  expect(titles()).toEqual(['Archived 3 threads']);
  expect(app().checkedThreadIds.size).toBe(0);
  expect(tabs()).toEqual([]);
  clickAction(window, 'undo:archive', 'Undo');
  // The click does not return the promise of the restore, so the test polls until the store shows
  // it.
  await vi.waitFor(() => expect(archived()).toEqual([]));
  // An Undo adds no notice of its own; otherwise 'Restored 3 threads' would stand here.
  expect(titles()).toEqual([]);

  await app().archiveThread(A);
  // The earlier notice is gone, so the count begins again at 1 instead of going on from 3.
  expect(titles()).toEqual(['Archived 1 thread']);
  clickAction(window, 'undo:archive', 'Settings');
  expect(app().appView).toEqual({ type: 'settings', tab: 'archived' });
});

test('restoring and deleting tell of themselves too', async () => {
  const window = openThreads();
  const { app, titles, archived, tabs } = window;
  // Silent, so that the notice of the restore is the only one to check.
  await app().bulkArchiveThreads([A, B], { silent: true });
  await app().bulkRestoreThreads([A, B]);
  expect(titles()).toEqual(['Restored 2 threads']);
  clickAction(window, 'undo:restore', 'Undo');
  await vi.waitFor(() => expect(archived()).toEqual([A, B]));
  await app().bulkDeleteThreads([A]);
  await app().bulkDeleteThreads([B, C]);
  // Two deletions in a row add up like archived batches do: 1 and 2 make 3.
  expect(titles()).toEqual(['Deleted 3 threads']);
  expect(tabs()).toEqual([]);
});

test('a thread is deleted with all that stand beside it, and all of them are counted', async () => {
  const { app, domain, titles } = openThreads();
  for (const number of [1, 2, 3]) domain().upsertThread(testThread(number, 9, { workspace_id: WORKSPACE }));
  domain().upsertThread(testThread(4, 9, { workspace_id: WORKSPACE, kind: 'subagent', parent_task_id: A }));
  // The subagent, thread 4, shares the workspace but is not in the list, so the notice below says
  // 3 and not 4.
  expect(new Set(selectThreadsDeletedWith(domain(), [A]).map(({ id }) => id))).toEqual(new Set([A, B, C]));
  await app().bulkDeleteThreads([A]);
  expect(titles()).toEqual(['Deleted 3 threads']);
});

test('a ticked thread that is archived, moved or deleted elsewhere is no longer ticked', () => {
  const { app, domain } = openThreads();
  app().setThreadsChecked([A, B, C], true);
  // A new title alone leaves the ticks as they are. Each of the next three changes then removes
  // exactly one.
  domain().upsertThread(testThread(1, 9, { title: 'Renamed' }));
  expect(app().checkedThreadIds.size).toBe(3);
  domain().upsertThread(testThread(1, 10, { archived: true }));
  expect([...app().checkedThreadIds]).toEqual([B, C]);
  domain().upsertThread(testThread(2, 10, { project_id: HERE }));
  expect([...app().checkedThreadIds]).toEqual([C]);
  domain().upsertThread(testThread(3, 10, { delete_after: timeOf(99) }));
  expect(app().checkedThreadIds.size).toBe(0);
});

test('tabs follow their threads to another project, and back', async () => {
  const window = openThreads();
  const { app, tabs, titles, projectOf } = window;
  await app().changeThreadProject(A, HERE);
  await app().bulkChangeThreadProject([B], HERE);
  // A move of one thread and a bulk move to the same project share a notice, so 1 and 1 make 2.
  expect(titles()).toEqual(['Moved 2 threads to Here']);
  await app().bulkChangeThreadProject([A, C], THERE);
  // Another destination starts a new count, in place of the notice about Here.
  expect(titles()).toEqual(['Moved 2 threads to Untitled']);
  expect([tabs(), tabs(HERE), tabs(THERE)]).toEqual([[], [B], [A, C]]);
  clickAction(window, 'undo:move', 'Undo');
  // Undo reverses the second move only, and sends each thread to where it came from: A back to
  // Here, behind B, and C out of any project.
  await vi.waitFor(() => expect([tabs(), tabs(HERE), tabs(THERE)]).toEqual([[C], [B, A], []]));
  expect([A, B, C].map(projectOf)).toEqual([HERE, HERE, null]);
  expect(titles()).toEqual([]);
});

// No project has a wording of its own, while an id that matches no known project leaves the
// destination out.
test.each([
  [null, 'Moved 2 threads to No Project'],
  [UNKNOWN, 'Moved 2 threads'],
])('a move to project %s says "%s"', async (projectId, title) => {
  const { app, titles } = openThreads();
  await app().bulkChangeThreadProject([A, B], projectId);
  expect(titles()).toEqual([title]);
});

test('a workspace moves with all its threads, and each move can be undone', async () => {
  const { app, domain, tabs, titles } = openThreads();
  for (const number of [1, 2]) domain().upsertThread(testThread(number, 9, { workspace_id: WORKSPACE }));
  await app().moveWorkspaceToProject(WORKSPACE, HERE);
  expect([tabs(), tabs(HERE)]).toEqual([[C], [A, B]]);
  // Called directly and not through `clickAction`, so the first notice stays. The undo is a
  // workspace move itself and adds the second one.
  app().toasts[0]?.actions?.[0]?.onClick();
  await vi.waitFor(() => expect(titles()).toEqual(['Moved thread to Here', 'Moved thread to No Project']));
  expect([tabs(), tabs(HERE)]).toEqual([[C, A, B], []]);
});

test('the threads that could not be moved stay where they are', async () => {
  const { app, tabs, titles } = openThreads({ refused: B });
  await app().bulkChangeThreadProject([A, B], HERE);
  expect(titles()).toEqual(['Moved 1 thread to Here', 'Failed to move thread']);
  // A partial failure is split by thread: A's tab moves, while B keeps its place beside C and is
  // reported as failed.
  expect([tabs(), tabs(HERE)]).toEqual([[B, C], [A]]);
});

test('a refused change leaves the tabs alone, and tells of nothing but its failure', async () => {
  const { app, tabs, titles } = openThreads({ refused: '/api/workspaces' });
  // The changes run one after the other, and each adds its own failure notice, hence two below.
  for (const change of [app().bulkArchiveThreads, app().bulkDeleteThreads]) await change([A, B]);
  expect(tabs()).toEqual([A, B, C]);
  expect(titles()).toEqual(['REFUSED', 'REFUSED']);
});

test('what ends after the session has ended does nothing in the next one', async () => {
  const { promise: wait, resolve } = awaitedAnswer();
  const { app, tabs, titles } = openThreads({ wait });
  const isArchived = app().archiveThread(A);
  // The session ends while the answer is still held back, so the archive completes under a
  // different runtime and must close no tab.
  endSession();
  resolve({});
  await isArchived;
  expect(tabs()).toEqual([A, B, C]);
  expect(titles()).toEqual([]);
});

test('threads that were archived elsewhere lose their tabs; subagents go without a word', () => {
  const { app, domain, tabs, titles, emit } = openThreads();
  // Turns C into a subagent of A. Its archiving closes the tab but is not announced, which is why
  // A and C together count as 1 thread.
  domain().upsertThread(testThread(3, 9, { kind: 'subagent', parent_task_id: A }));
  emit('threadRemotelyArchived', { threadIds: [C] });
  expect(titles()).toEqual([]);
  emit('threadRemotelyArchived', { threadIds: [A, C] });
  expect(titles()).toEqual(['Vorn archived 1 thread']);
  expect(tabs()).toEqual([B]);
  app().setThreadTokens(B, 7);
  emit('threadTransitioned', { threadId: B, status: 'running' });
  // Tokens stay while the thread is running, and go once it is completed.
  expect(app().stepTokensByThread).toEqual({ [B]: 7 });
  emit('threadTransitioned', { threadId: B, status: 'completed' });
  expect(app().stepTokensByThread).toEqual({});
});
