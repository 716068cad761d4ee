/*
 * Drives the archive, restore and delete actions of a store whose requests stay open until the
 * test answers them. Entries in `answers` and `calls` follow the order of the requests, so a test
 * can let records from the service arrive before or after an answer. The checks then compare the
 * stored `archived` flags, the two visible lists, the archived count and the emitted events.
 */
import { beginPendingCreate } from '@vorn/gateway-api/pending-creates';
import { expect, test } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf, testThread, timeOf } from './test-threads';
import { selectArchivedThreads, selectLiveThreads } from './thread-selectors';

/**
 * The default sort compares numbers as strings, which gives the right order here because the
 * threads listed all have one digit.
 */
const numbersOf = (threads: readonly { id: string }[]) => threads.map(({ id }) => Number(id.slice(-3))).sort();

function openStore() {
  const { store, events, ...others } = createWaitingStore();
  // The spread copies the state once, which is enough for the actions. Values that change, such as
  // the count, must be read through `state()`.
  return {
    ...others,
    ...store.getState(),
    events,
    state: store.getState,
    // Stands for a new connection: raising `pushEpoch` tells the store that news may have been
    // missed in between.
    connect: () => store.setState(({ pushEpoch }) => ({ notificationConnected: true, pushEpoch: pushEpoch + 1 })),
    archived: () => numbersOf(store.getState().threads.filter(({ archived }) => archived)),
    /** What the lists of live and of archived threads show. */
    listed: () => [selectLiveThreads, selectArchivedThreads].map((select) => numbersOf(select(store.getState()))),
  };
}

test('archives whole workspaces once the service has answered, but lists them no longer', async () => {
  const { upsertThread, bulkArchiveThreads, answers, calls, state, archived, listed } = openStore();
  // Thread 3 shares a workspace with 1 and 2 but isn't asked for below. It is archived all the
  // same, since requests cover whole workspaces, and so appears in `applied` but not in
  // `requested`.
  for (const number of [1, 2, 3]) upsertThread(testThread(number, 10, { workspace_id: idOf(100) }));
  upsertThread(testThread(4, 10));
  upsertThread(testThread(5, 10));
  const archiving = bulkArchiveThreads([idOf(1), idOf(2), idOf(4)]);
  expect(calls).toEqual([
    { method: 'POST', path: '/api/workspaces/batch-archive', body: { workspace_ids: [idOf(4), idOf(100)] } },
  ]);
  // Until the answer, the records keep their old flag. The threads are only hidden, so neither
  // list shows them.
  expect(archived()).toEqual([]);
  expect(listed()).toEqual([[5], []]);
  await answers[0]?.({});
  expect(await archiving).toEqual({
    requested: [idOf(1), idOf(2), idOf(4)],
    applied: [4, 3, 2, 1].map(idOf),
    failed: 0,
  });
  expect(archived()).toEqual([1, 2, 3, 4]);
  expect(listed()).toEqual([[5], [1, 2, 3, 4]]);
  expect(state().archivedTotalCount).toBe(4);
});

test('a thread that is being created is archived or deleted once the service has it', async () => {
  const { upsertThread, archiveThread, bulkDeleteThreads, calls, clock } = openStore();
  for (const number of [1, 2]) upsertThread(testThread(number, 10, { workspace_id: idOf(100) }));
  // Thread 1 exists already, but its workspace also holds thread 2, which is still being created.
  // That alone holds back both requests.
  const endCreate = beginPendingCreate(idOf(2));
  void archiveThread(idOf(1));
  void bulkDeleteThreads([idOf(1)]);
  await clock.advanceAsync(0);
  expect(calls).toEqual([]);
  endCreate();
  // Advancing by zero only lets waiting promises run. Both requests then go out in the order they
  // were made, and the delete doesn't wait for the archive's answer.
  await clock.advanceAsync(0);
  expect(calls.map(({ path }) => path)).toEqual(['/api/workspaces/batch-archive', '/api/workspaces/batch-delete']);
});

test('records older than the request do not undo it, and its echo is no news', async () => {
  const { upsertThread, archiveThread, restoreThread, answers, events, state, archived } = openStore();
  upsertThread(testThread(1, 10));
  upsertThread(testThread(2, 10));
  void archiveThread(idOf(1));
  void archiveThread(idOf(2));
  // The echo for thread 1 comes before its answer, while thread 2 gets its answer first and then a
  // record that still says it isn't archived. The count of 2 shows that neither order counts a
  // thread twice.
  upsertThread(testThread(1, 12, { archived: true }));
  await answers[0]?.({});
  await answers[1]?.({});
  upsertThread(testThread(2, 11, { title: 'late' }));
  expect(archived()).toEqual([1, 2]);
  expect(state().archivedTotalCount).toBe(2);
  void restoreThread(idOf(2));
  await answers[2]?.({});
  // This record still tells of the earlier archiving, so it must not undo the restore. The next
  // one is the restore's own echo. Neither may be reported as the work of another client.
  upsertThread(testThread(2, 12, { archived: true }));
  upsertThread(testThread(2, 13));
  expect(archived()).toEqual([1]);
  expect(events).toEqual([]);
});

test('nor do they undo it when the status of the thread has changed since', async () => {
  const { upsertThread, applyThreadTransition, archiveThread, answers, archived } = openStore();
  upsertThread(testThread(1, 10));
  void archiveThread(idOf(1));
  await answers[0]?.({});
  // The transition gives the thread a later time than the archiving had. Even so, the two records
  // after it, which don't have the thread archived, must not bring it back.
  applyThreadTransition(idOf(1), 'running', null, timeOf(12));
  upsertThread(testThread(1, 11));
  upsertThread(testThread(1, 12));
  expect(archived()).toEqual([1]);
});

test('what another client did since stands, though the answer comes after it', async () => {
  const { upsertThread, archiveThread, answers, events, archived } = openStore();
  upsertThread(testThread(1, 10));
  void archiveThread(idOf(1));
  upsertThread(testThread(1, 11, { archived: true }));
  // The first record is the echo, so this one is a real change by another client. The answer that
  // follows must not archive the thread again.
  upsertThread(testThread(1, 12, { archived: false }));
  await answers[0]?.({});
  expect(archived()).toEqual([]);
  // The own request is settled by now, so this archiving counts as remote and emits the event.
  upsertThread(testThread(1, 13, { archived: true }));
  expect(events).toEqual([{ name: 'threadRemotelyArchived', threadIds: [idOf(1)] }]);
});

test("after half a minute without an echo, the service's records count again", async () => {
  const { upsertThread, archiveThread, answers, clock, archived } = openStore();
  upsertThread(testThread(1, 10));
  void archiveThread(idOf(1));
  await answers[0]?.({});
  // The limit is inclusive: at exactly 30,000 ms the own change still wins over a record that
  // differs, and one millisecond later the record wins.
  clock.advance(30_000);
  upsertThread(testThread(1, 11));
  expect(archived()).toEqual([1]);
  clock.advance(1);
  upsertThread(testThread(1, 12));
  expect(archived()).toEqual([]);
});

test('what another client did since also stands when the news of the own change got lost', async () => {
  const { upsertThread, archiveThread, answers, archived, connect } = openStore();
  upsertThread(testThread(1, 10));
  void archiveThread(idOf(1));
  await answers[0]?.({});
  // After a new connection the echo may never come, so the next record counts at once, without the
  // half minute of waiting.
  connect();
  upsertThread(testThread(1, 12));
  expect(archived()).toEqual([]);
});

test('restores a thread once at a time, and lists it again if the service refuses', async () => {
  const { upsertThread, restoreThread, bulkRestoreThreads, answers, calls, archived, listed } = openStore();
  for (const number of [1, 2]) upsertThread(testThread(number, 10, { archived: true }));
  void restoreThread(idOf(2));
  const restoring = restoreThread(idOf(1));
  // A second restore of the same thread sends nothing and reports nothing done, so `answers[1]`
  // belongs to the first restore of thread 1 and `answers[2]` to the retry.
  expect(await restoreThread(idOf(1))).toEqual({ requested: [], applied: [], failed: 0 });
  expect(listed()).toEqual([[], []]);
  await answers[1]?.(new Error('offline'));
  expect(await restoring).toEqual({ requested: [], applied: [], failed: 1 });
  expect(listed()).toEqual([[], [1]]); // the other one is still on its way
  void bulkRestoreThreads([idOf(1)]);
  await answers[2]?.({});
  expect(archived()).toEqual([2]);
  expect(calls.map(({ path }) => path)).toEqual(Array(3).fill('/api/workspaces/batch-restore'));
});

test('deletes whole workspaces, archived threads included', async () => {
  const { upsertThread, bulkDeleteThreads, answers, state } = openStore();
  upsertThread(testThread(1, 10, { workspace_id: idOf(100) }));
  upsertThread(testThread(2, 10, { workspace_id: idOf(100) }));
  // The thread was archived after it was added, so deleting its workspace must also bring the
  // archived count back to 0.
  upsertThread(testThread(2, 11, { workspace_id: idOf(100), archived: true }));
  upsertThread(testThread(3, 10));
  const deleting = bulkDeleteThreads([idOf(1)]);
  await answers[0]?.({});
  expect(await deleting).toEqual({ requested: [idOf(1)], applied: [idOf(2), idOf(1)], failed: 0 });
  expect(state()).toMatchObject({ threads: [{ id: idOf(3) }], archivedTotalCount: 0 });
});

test('a failed change leaves the threads as they are, and says what failed', async () => {
  const error = new Error('offline');
  const { store, events } = createTestStore({ answer: () => Promise.reject(error) });
  const { upsertThread, bulkArchiveThreads, bulkDeleteThreads, restoreThread, changeThreadProject } = store.getState();
  upsertThread(testThread(1, 10));
  const { threads } = store.getState();
  // Only thread 1 is in the store. Failures count the ids asked for, so the bulk calls report 3
  // and not 1.
  const three = [1, 2, 3].map(idOf);
  const results = [
    await bulkArchiveThreads(three),
    await bulkDeleteThreads(three),
    await restoreThread(idOf(1)),
    await changeThreadProject(idOf(1), idOf(7)),
  ];
  expect(results.map(({ failed }) => failed)).toEqual([3, 3, 1, 1]);
  // A single restore goes through the bulk action, so its event carries the bulk name while the
  // message speaks of one thread.
  expect(events.map((event) => event.name === 'opFailed' && `${event.op}: ${event.message}`)).toEqual([
    'bulkArchiveThreads: Failed to archive 3 threads',
    'bulkDeleteThreads: Failed to delete 3 threads',
    'bulkRestoreThreads: Failed to restore thread',
    'changeThreadProject: Failed to move thread',
  ]);
  // The very same array must remain, not just an equal one, so a failure replaces no records.
  expect(store.getState().threads).toBe(threads);
  // The failed archiving must leave no trace that would pass this record off as its echo.
  upsertThread(testThread(1, 11, { archived: true }));
  expect(events.at(-1)?.name).toBe('threadRemotelyArchived');
});
