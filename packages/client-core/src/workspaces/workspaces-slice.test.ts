/*
 * Plays gateway replies and directly upserted records against a test store, and checks which
 * version of a workspace survives. With the waiting store a request stays open until the test
 * calls its entry in `answers`, which are numbered in the order the requests went out, so a test
 * can slip news in between a request and its reply. An `Error` as the answer makes the request
 * fail. Which version counts as newer depends on `updated_at`, which the helpers build from a
 * small number.
 */
import { type Workspace, workspaces } from '@vorn/gateway-api/workspaces';
import { expect, test } from 'vitest';
import type { RowsById } from '../store/rows-by-id';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf } from '../threads/test-threads';

interface Fields {
  title?: string;
  pinned_at?: string | null;
  delete_after?: string;
}

/**
 * `time` becomes the seconds and needs two digits: 10 gives "00:00:10", but 5 would give
 * "00:00:5", which sorts after it as text.
 */
function wireWorkspace(number: number, time: number, fields: Fields = {}) {
  return { id: idOf(number), status: 'active', updated_at: `2025-01-01T00:00:${time}.000Z`, ...fields };
}

const workspace = (...args: Parameters<typeof wireWorkspace>) =>
  workspaces.WorkspaceSchema.parse(wireWorkspace(...args));
const nextTask = () => new Promise((resolve) => setTimeout(resolve));
const titles = (byId: RowsById<Workspace>) =>
  byId
    .values()
    .map(({ title }) => title)
    .join(' ');

test('older news of a workspace changes nothing, not even when it says that the workspace is deleted', () => {
  const { store } = createTestStore();
  const { upsertWorkspace } = store.getState();
  upsertWorkspace(workspace(1, 20, { title: 'new' }));
  upsertWorkspace(workspace(1, 10, { title: 'old' }));
  // Dated 10, this deletion is older than the row dated 20, so the row stays.
  upsertWorkspace(workspace(1, 10, { delete_after: '2025' }));
  expect(titles(store.getState().workspacesById)).toBe('new');
  upsertWorkspace(workspace(2, 20, { delete_after: '2025' }));
  // The same time as the row is enough for a deletion to count, since only strictly older news is
  // dropped.
  upsertWorkspace(workspace(1, 20, { delete_after: '2025' }));
  expect(store.getState().workspacesById.values()).toEqual([]);
});

test('a fetched list adds to what is known, but does not bring back what was deleted meanwhile', async () => {
  const { store, answers, errors } = createWaitingStore();
  const { upsertWorkspace, fetchWorkspaces } = store.getState();
  for (const number of [1, 2, 3]) upsertWorkspace(workspace(number, 20, { title: `w${number}` }));
  void fetchWorkspaces();
  upsertWorkspace(workspace(2, 30, { delete_after: '2025' }));
  // Workspace 2 is dated 20 but was deleted at 30, and 3 is dated 10 but known at 20, so both are
  // dropped. 4 is new and gets added. 1 is missing from the reply and stays all the same.
  await answers[0]?.([wireWorkspace(2, 20), wireWorkspace(3, 10), wireWorkspace(4, 10, { title: 'w4' })]);
  expect(titles(store.getState().workspacesById)).toBe('w1 w3 w4');
  expect(store.getState().workspacesSynced).toBe(true);
  void fetchWorkspaces();
  await answers[1]?.(new Error('lost'));
  expect(errors.map(({ label }) => label)).toEqual(['fetchWorkspaces']);
});

test('fetches a workspace once at a time', async () => {
  const { store, answers, calls, errors } = createWaitingStore();
  const { fetchWorkspace } = store.getState();
  void fetchWorkspace(idOf(1));
  void fetchWorkspace(idOf(1));
  void fetchWorkspace(idOf(2));
  // Three calls make two requests, because the second call finds workspace 1 already loading.
  expect(calls.map(({ path }) => path)).toEqual([`/api/workspaces/${idOf(1)}`, `/api/workspaces/${idOf(2)}`]);
  expect([...store.getState().workspaceLoading]).toEqual([idOf(1), idOf(2)]);
  await answers[0]?.({ workspace: wireWorkspace(1, 10, { title: 'w1' }), thread_ids: [] });
  await answers[1]?.(new Error('lost'));
  expect(titles(store.getState().workspacesById)).toBe('w1');
  // A failed fetch has to clear its mark as well, or that workspace could not be fetched again.
  expect(store.getState().workspaceLoading.size).toBe(0);
  expect(errors.map(({ label }) => label)).toEqual(['fetchWorkspace']);
});

// Each step is news that arrives by itself ("push") or the answer to the next open request. "take
// c" replies with `pinned_at` "c", and a bare "take" with null. When all are refused the pin falls
// back to "old"; when only the second is taken it falls back to that reply's null.
test.each([
  ['nothing yet', [], null],
  ['nothing yet, and old news arrives', ['push old'], null],
  ['all three', ['take a', 'take', 'take c'], 'c'],
  ['none', ['refuse', 'refuse', 'refuse'], 'old'],
  ['only the second', ['refuse', 'take', 'refuse'], null],
])('a workspace is unpinned, pinned and unpinned at once, and the gateway takes %s', async (_, steps, expected) => {
  const { store, answers, calls, errors } = createWaitingStore();
  const { upsertWorkspace, setWorkspacePinned } = store.getState();
  upsertWorkspace(workspace(1, 10, { pinned_at: 'old' }));
  for (const pinned of [false, true, false]) void setWorkspacePinned(idOf(1), pinned);
  // Gives the first request time to go out. The other two wait for its answer, so only the unpin
  // call is seen.
  await nextTask();
  expect(calls.map(({ path }) => path)).toEqual([`/api/workspaces/${idOf(1)}/unpin`]);
  let time = 20;
  let answered = 0;
  for (const step of steps) {
    const [what, pinned_at = null] = step.split(' ');
    // Steps are dated 21, 22, 23, each newer than the row's 10, so none is dropped for its age.
    time += 1;
    if (what === 'push') upsertWorkspace(workspace(1, time, { pinned_at }));
    else if (what === 'refuse') await answers[answered++]?.(new Error('refused'));
    else await answers[answered++]?.(wireWorkspace(1, time, { pinned_at }));
  }
  expect(store.getState().workspacesById.get(idOf(1))?.pinnedAt).toBe(expected);
  expect(errors).toHaveLength(steps.filter((step) => step === 'refuse').length);
});

test('nothing that was on its way when a workspace was deleted brings it back', async () => {
  const { store, answers } = createWaitingStore();
  const { upsertWorkspace, fetchWorkspaces, fetchWorkspace, setWorkspacePinned } = store.getState();
  void fetchWorkspaces();
  void fetchWorkspace(idOf(1));
  void setWorkspacePinned(idOf(1), true);
  // The workspace was never in the store, yet the deletion must be remembered: the replies below
  // are dated 10, 10 and 15, all before 20.
  upsertWorkspace(workspace(1, 20, { delete_after: '2025' }));
  await answers[0]?.([wireWorkspace(1, 10, { title: 'fetched with others' })]);
  await answers[1]?.({ workspace: wireWorkspace(1, 10, { title: 'fetched' }), thread_ids: [] });
  await answers[2]?.(wireWorkspace(1, 15, { title: 'pinned' }));
  expect(titles(store.getState().workspacesById)).toBe('');
  // A deletion only blocks versions up to its own time, so one dated 30 is let in.
  upsertWorkspace(workspace(1, 30, { title: 'restored' }));
  expect(titles(store.getState().workspacesById)).toBe('restored');
});

test('workspaces that did not change stay the same for the screen', async () => {
  const { store } = createTestStore({ answer: () => [wireWorkspace(1, 10), wireWorkspace(2, 10)] });
  const { upsertWorkspace, fetchWorkspaces } = store.getState();
  await fetchWorkspaces();
  const before = store.getState().workspacesById;
  await fetchWorkspaces();
  upsertWorkspace(workspace(1, 10));
  // The second fetch parses new objects with equal content and equal times, which count as news.
  // The collection itself must still be the same object, hence `toBe`.
  expect(store.getState().workspacesById).toBe(before);
});

test('a pin that fails does not bring back a workspace that was deleted meanwhile', async () => {
  const { store, answers } = createWaitingStore();
  const { upsertWorkspace, setWorkspacePinned } = store.getState();
  upsertWorkspace(workspace(1, 10));
  void setWorkspacePinned(idOf(1), true);
  // The pin shows before the gateway has answered. The test clock stands at zero, which gives the
  // 1970 date.
  expect(store.getState().workspacesById.get(idOf(1))?.pinnedAt).toBe('1970-01-01T00:00:00.000Z');
  upsertWorkspace(workspace(1, 20, { delete_after: '2025' }));
  await answers[0]?.(new Error('refused'));
  expect(store.getState().workspacesById.values()).toEqual([]);
});
