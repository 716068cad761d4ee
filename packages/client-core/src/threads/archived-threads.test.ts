import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf, testThread, wireThread } from './test-threads';
import { selectArchivedThreads, selectLoadedArchivedCount } from './thread-selectors';

/** A gateway with that many archived threads, which can be restored. */
function openArchive(count: number) {
  let archive = Array.from({ length: count }, (_, index) => wireThread(index + 1, 10, { archived: true }));
  const test = createTestStore({
    answer({ path, body }) {
      if (path === '/api/workspaces/batch-restore') {
        const { workspace_ids } = body as { workspace_ids: string[] };
        archive = archive.filter(({ id }) => !workspace_ids.includes(id));
        return {};
      }
      const query = new URL(path, 'http://gateway').searchParams;
      const offset = Number(query.get('offset'));
      return { tasks: archive.slice(offset, offset + Number(query.get('limit'))), total_count: archive.length };
    },
  });
  return { ...test, ...test.store.getState(), state: test.store.getState };
}

test('pages reach every archived thread, whatever else has come or gone', async () => {
  const { state, calls, upsertThread, fetchArchivedThreads, loadMoreArchivedThreads, bulkRestoreThreads } =
    openArchive(160);
  // Known before: far down in the list.
  for (let number = 120; number < 150; number++) upsertThread(testThread(number, 10, { archived: true }));
  await fetchArchivedThreads();
  expect(selectLoadedArchivedCount(state())).toBe(80);
  await bulkRestoreThreads([idOf(1), idOf(2), idOf(3)]);
  expect(state().archivedTotalCount).toBe(157);
  await Promise.all([loadMoreArchivedThreads(), loadMoreArchivedThreads()]);
  await loadMoreArchivedThreads();
  await loadMoreArchivedThreads();
  expect(selectArchivedThreads(state())).toHaveLength(157);
  const { length } = calls;
  await loadMoreArchivedThreads();
  expect(calls).toHaveLength(length);
});

test('a total that was counted before a thread was archived is asked for again', async () => {
  const { store, answers, calls } = createWaitingStore();
  const { upsertThread, fetchArchivedThreads } = store.getState();
  upsertThread(testThread(1, 10));
  const fetching = fetchArchivedThreads();
  upsertThread(testThread(1, 11, { archived: true }));
  await answers[0]?.({ tasks: [], total_count: 7 });
  expect(store.getState().archivedTotalCount).toBe(1);
  await answers[1]?.({ tasks: [wireThread(1, 11, { archived: true })], total_count: 8 });
  await fetching;
  expect(store.getState().archivedTotalCount).toBe(8);
  expect(calls).toHaveLength(2);
});

test('an archive that cannot be read shows as empty, unless a later answer has come', async () => {
  const { store, answers, events } = createWaitingStore();
  const { upsertThread, fetchArchivedThreads } = store.getState();
  upsertThread(testThread(1, 10));
  void fetchArchivedThreads();
  void fetchArchivedThreads();
  await answers[1]?.({ tasks: [wireThread(2, 10, { archived: true })], total_count: 1 });
  const error = new Error('offline');
  await answers[0]?.(error);
  expect(store.getState()).toMatchObject({ archivedTotalCount: 1, threads: [{ id: idOf(1) }, { id: idOf(2) }] });
  void fetchArchivedThreads();
  await answers[2]?.(error);
  expect(store.getState()).toMatchObject({ archivedTotalCount: 0, threads: [{ id: idOf(1) }] });
  const failed = { name: 'opFailed', op: 'fetchArchivedThreads', message: 'Failed to load archived threads', error };
  expect(events).toEqual([failed, failed]);
});

test('a page that fails can be asked for again, and one with unreadable threads says so', async () => {
  const { store, answers, events, errors } = createWaitingStore();
  vi.spyOn(console, 'warn').mockReturnValue();
  const { fetchArchivedThreads, loadMoreArchivedThreads } = store.getState();
  void fetchArchivedThreads();
  await answers[0]?.({ tasks: [{}, wireThread(1, 10, { archived: true })], total_count: 3 });
  expect(events).toEqual([{ name: 'rowsDropped', kind: 'archived thread', count: 1 }]);
  void loadMoreArchivedThreads();
  expect(store.getState().archivedLoadingMore).toBe(true);
  await answers[1]?.(new Error('offline'));
  expect(errors.map(({ label }) => label)).toEqual(['loadMoreArchivedThreads']);
  void loadMoreArchivedThreads();
  await answers[2]?.({ tasks: [wireThread(2, 10, { archived: true })], total_count: 3 });
  expect(store.getState().archivedLoadingMore).toBe(false);
  expect(store.getState().threads).toHaveLength(2);
});
