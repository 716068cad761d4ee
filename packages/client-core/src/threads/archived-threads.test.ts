import { HttpError } from '@vorn/gateway-api/http-error';
import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';
import { idOf, testThread, timeOf, wireThread } from './test-threads';
import { selectArchivedThreads } from './thread-selectors';

const settled = () => new Promise((resolve) => setTimeout(resolve));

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
  // These threads, far down in the list, were known before.
  for (let number = 120; number < 150; number++) upsertThread(testThread(number, 10, { archived: true }));
  await fetchArchivedThreads();
  expect(selectArchivedThreads(state())).toHaveLength(80);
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

test('there are more as long as a thread is missing, however many subagents and newly archived ones are known', async () => {
  const { state, upsertThread, fetchArchivedThreads, loadMoreArchivedThreads, archiveThread } = openArchive(70);
  for (let number = 200; number < 230; number++) {
    upsertThread(testThread(number, 10, { archived: true, kind: 'subagent' }));
  }
  upsertThread(testThread(300, 10));
  await fetchArchivedThreads();
  expect(state().archivedHasMore).toBe(true);
  await loadMoreArchivedThreads();
  await archiveThread(idOf(300));
  expect(state().archivedHasMore).toBe(false);
  expect(selectArchivedThreads(state())).toHaveLength(71);
});

test('no thread is skipped when others leave the archive, whether or not this client knows of it', async () => {
  const { store, answers, calls } = createWaitingStore();
  const { upsertThread, fetchThreads, fetchArchivedThreads, loadMoreArchivedThreads } = store.getState();
  const answerPage = (from: number, total_count: number) =>
    answers.at(-1)?.({
      tasks: Array.from({ length: 50 }, (_, index) => wireThread(from + index, 10, { archived: true })),
      total_count,
    });
  const loadMoreFrom = () => {
    void loadMoreArchivedThreads();
    return new URLSearchParams(calls.at(-1)?.path).get('offset');
  };
  void fetchArchivedThreads();
  // While the page is on its way, one of its threads is restored, and another is deleted.
  upsertThread(testThread(1, 11));
  upsertThread(testThread(2, 11, { delete_after: timeOf(99) }));
  await answerPage(1, 200);
  void fetchThreads();
  await settled();
  // Thread 3 was restored while no pushes arrived.
  await answers.at(-1)?.({ tasks: [wireThread(1, 11), wireThread(3, 11)] });
  expect(loadMoreFrom()).toBe('47');
  // These pages lack thread 51, since a fourth and then a fifth left before. The news of the fifth is late.
  upsertThread(testThread(4, 11));
  await answerPage(52, 196);
  expect(loadMoreFrom()).toBe('46');
  await answerPage(52, 195);
  expect(loadMoreFrom()).toBe('46');
  upsertThread(testThread(5, 11));
  await answerPage(51, 195);
  expect(loadMoreFrom()).toBe('45');
  await answerPage(51, 195);
  expect(loadMoreFrom()).toBe('95');
});

test('a thread that was deleted while no news came in leaves the archive once all of it was read', async () => {
  const { store } = createTestStore({
    answer({ path }) {
      if (path.includes('archived=true')) return { tasks: [wireThread(1, 10, { archived: true })], total_count: 1 };
      throw new HttpError(404, null, null);
    },
  });
  store.getState().upsertThread(testThread(2, 10, { archived: true }));
  await store.getState().fetchArchivedThreads();
  expect(store.getState()).toMatchObject({ threads: [{ id: idOf(1) }], archivedTotalCount: 1 });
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

test('an archive that cannot be read stays as it was known', async () => {
  const { store, answers, events } = createWaitingStore();
  const { fetchArchivedThreads } = store.getState();
  const first = fetchArchivedThreads();
  await answers[0]?.({ tasks: [wireThread(1, 10, { archived: true })], total_count: 2 });
  expect(await first).toBe(true);
  const second = fetchArchivedThreads();
  const error = new Error('offline');
  await answers[1]?.(error);
  expect(await second).toBe(false);
  expect(store.getState()).toMatchObject({ archivedTotalCount: 2, archivedHasMore: true, threads: [{ id: idOf(1) }] });
  const message = 'Failed to load archived threads';
  expect(events).toEqual([{ name: 'opFailed', op: 'fetchArchivedThreads', message, error }]);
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
