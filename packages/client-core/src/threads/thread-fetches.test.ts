/*
 * Runs the store's thread fetches against scripted gateway answers and checks the resulting
 * threads, events and reported errors. A fetched list is first merged with the stored threads, and
 * then live threads that it lacks are asked for one by one. Some tests answer by a function; the
 * others hold requests open, so that changes can happen between a request and its answer. In
 * those, answers is indexed by the order of the requests.
 */
import { HttpError } from '@vorn/gateway-api/http-error';
import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore, type GatewayCall } from '../store/test-store';
import { idOf, testThread, timeOf, wireThread } from './test-threads';

const titles = (threads: readonly { title: string | null }[]) => threads.map(({ title }) => title);
/**
 * A timer fires only after the promise callbacks that are already queued, so a call made before
 * this has got as far as its request.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve));

test('a fetched list brings what is newer, in its order, behind what it lacks', async () => {
  const { store, events } = createTestStore({
    answer: ({ path }) =>
      path.startsWith('/api/tasks?') && {
        tasks: [
          wireThread(3, 20, { title: 'fetched first' }),
          wireThread(2, 10, { title: 'older' }),
          wireThread(1, 20, { title: 'same time' }),
          { id: 'unreadable' },
        ],
      },
  });
  const { upsertThread, fetchThreads } = store.getState();
  vi.spyOn(console, 'warn').mockReturnValue();
  upsertThread(testThread(1, 20, { title: 'replaced' }));
  upsertThread(testThread(2, 20, { title: 'newer' }));
  upsertThread(testThread(4, 20, { title: 'archived', archived: true }));
  await fetchThreads();
  // Thread 2 keeps its title because the stored record is newer (20 against 10), while thread 1
  // takes the fetched one, as equal times favour the list. The archived thread is not in the list
  // and stays in front.
  expect(titles(store.getState().threads)).toEqual(['archived', 'fetched first', 'newer', 'same time']);
  expect(store.getState().threadsSynced).toBe(true);
  expect(events).toEqual([{ name: 'rowsDropped', kind: 'thread', count: 1 }]);

  const { threads } = store.getState();
  await fetchThreads();
  // A list that changes nothing keeps the same array, so a comparison by reference sees no change.
  expect(store.getState().threads).toBe(threads);
});

test('a fetched list has the say over a thread that this machine made up, even if its clock is ahead', async () => {
  const { store } = createTestStore({ answer: () => ({ tasks: [wireThread(1, 10, { title: 'Real' })] }) });
  // The local record claims second 9000 and the gateway's only 10, so a plain comparison of times
  // would keep the made-up title.
  const madeUp = testThread(1, 9000, { title: 'Made up', created_at: timeOf(9000) });
  store.getState().upsertThread({ ...madeUp, lastTransitionAt: null });
  store.getState().applyThreadTransition(idOf(1), 'completed', null, timeOf(10));
  await store.getState().fetchThreads();
  expect(titles(store.getState().threads)).toEqual(['Real']);
});

test('looks after each live thread that the list lacks, six at a time', async () => {
  let open = 0;
  let most = 0;
  const { store, events, errors } = createTestStore({
    async answer({ path }: GatewayCall) {
      if (path.startsWith('/api/tasks?')) return { tasks: [] };
      // Each request stays open for a timer's turn, so that those of a batch overlap and their
      // peak can be counted.
      most = Math.max(most, ++open);
      await settled();
      open -= 1;
      if (path.endsWith(idOf(1))) return { task: wireThread(1, 20, { archived: true }) };
      if (path.endsWith(idOf(2))) throw new HttpError(500, null, null);
      if (path.endsWith(idOf(3))) return { task: { id: idOf(3) } };
      throw new HttpError(404, null, null);
    },
  });
  const { upsertThread, fetchThreads } = store.getState();
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  for (let number = 1; number <= 10; number++) upsertThread(testThread(number, 10, { title: `${number}` }));
  upsertThread(testThread(11, 10, { title: 'a subagent', kind: 'subagent' }));
  upsertThread(testThread(12, 10, { title: 'archived before', archived: true }));
  // It is not yet known what became of one of them.
  expect(await fetchThreads()).toBe(false);
  // Thread 1 comes back archived and without a title, hence null. Threads 2 and 3 stay because
  // neither an error 500 nor an unreadable record proves that they are gone, while 4 to 10 are
  // discarded on a 404. The subagent and the thread archived before are not asked for.
  expect(titles(store.getState().threads)).toEqual(['archived before', 'a subagent', '3', '2', null]);
  expect(most).toBe(6);
  expect(events).toEqual([{ name: 'threadRemotelyArchived', threadIds: [idOf(1)] }]);
  // Only the 500 is reported, and it alone makes the result false. A 404 and an unreadable record
  // both count as answers.
  expect(errors.map(({ label }) => label)).toEqual(['resolveOmittedThreads']);
  expect(warn.mock.lastCall?.[0]).toBe('[threads] resolveOmittedThreads: malformed thread row');
});

test('whoever asks for the list while it is being read shares the next one, which knows what changed meanwhile', async () => {
  const { store, answers, calls, errors } = createWaitingStore();
  const { fetchThreads } = store.getState();
  const both = [fetchThreads(), fetchThreads()];
  await settled();
  const later = [fetchThreads(), fetchThreads()];
  await settled();
  expect(calls).toHaveLength(1);
  await answers[0]?.({ tasks: [wireThread(1, 10, { title: 'before' })] });
  // This would not finish if the second call had been put off to the next run, whose request has
  // no answer yet.
  await Promise.all(both);
  expect(titles(store.getState().threads)).toEqual(['before']);
  expect(calls).toHaveLength(2);
  await answers[1]?.({ tasks: [wireThread(1, 20, { title: 'after' })] });
  await Promise.all(later);
  expect(titles(store.getState().threads)).toEqual(['after']);

  const failing = fetchThreads();
  await settled();
  await answers[2]?.(new Error('offline'));
  await failing;
  expect(errors.map(({ label }) => label)).toEqual(['fetchThreads']);
  void fetchThreads();
  await settled();
  expect(calls).toHaveLength(4);
});

test('a list that was long on its way does not bring back what was deleted since', async () => {
  const { store, answers } = createWaitingStore();
  const { upsertThread, fetchThreads } = store.getState();
  upsertThread(testThread(1, 10));
  void fetchThreads();
  await settled();
  // Both records of this thread have the same time, and equal times favour the list, so time alone
  // would bring the thread back.
  upsertThread(testThread(1, 10, { delete_after: timeOf(99) }));
  await answers[0]?.({ tasks: [wireThread(1, 10), wireThread(2, 10)] });
  expect(store.getState().threads.map(({ id }) => id)).toEqual([idOf(2)]);
});

test('a record that was long on its way does not bring back a thread that was archived since', async () => {
  const { store, answers, clock } = createWaitingStore();
  const { upsertThread, fetchThread, archiveThread } = store.getState();
  upsertThread(testThread(1, 10));
  void fetchThread(idOf(1));
  await settled();
  void archiveThread(idOf(1));
  await settled();
  await answers[1]?.(null);
  clock.advance(60_000);
  // This record still says live, but the stored thread has been archived since the request, so
  // fetchRecord drops it and asks again. That is the third request, answered below.
  await answers[0]?.({ task: wireThread(1, 10) });
  await answers[2]?.({ task: wireThread(1, 20, { archived: true }) });
  expect(store.getState().threads).toMatchObject([{ archived: true }]);
});

test('looks after no more threads once the session has ended', async () => {
  const { store, answers, calls } = createWaitingStore();
  for (let number = 1; number <= 10; number++) store.getState().upsertThread(testThread(number, 10));
  void store.getState().fetchThreads();
  await settled();
  await answers[0]?.({ tasks: [] });
  store.getState().dispose();
  for (const answer of answers.slice(1)) await answer(new Error('signed out'));
  // One request for the list and six for the first batch. The loop checks before each batch
  // whether the session is over, so the other four threads are not asked for.
  expect(calls).toHaveLength(7);
});

test('a thread that is fetched brings the prompt that it waits with', async () => {
  const prompt = {
    kind: 'tool_approval',
    prompt_id: idOf(8),
    payload: { prompt_id: idOf(8), tools: [{ tool_use_id: 'call', name: 'bash', input: {} }] },
  };
  const { store } = createTestStore({ answer: () => ({ task: wireThread(1, 10), pending_prompts: [prompt] }) });
  const surfacePendingPrompt = vi.fn();
  store.setState({ surfacePendingPrompt });
  await store.getState().fetchThread(idOf(1));
  expect(store.getState().threads).toHaveLength(1);
  expect(surfacePendingPrompt).toHaveBeenCalledExactlyOnceWith(
    idOf(1),
    expect.objectContaining({ prompt_id: idOf(8) }),
  );
});

test('of a record that cannot be read, the status still counts', async () => {
  // The numeric id makes the record unreadable, but its status and time are enough for a
  // transition.
  let reply: unknown = { task: { id: 7, status: 'failed', updated_at: timeOf(20) } };
  const { store, errors } = createTestStore({ answer: () => reply });
  vi.spyOn(console, 'warn').mockReturnValue();
  const { upsertThread, fetchThread } = store.getState();
  upsertThread(testThread(1, 10, { status: 'running' }));
  await fetchThread(idOf(1));
  expect(store.getState().threads[0]?.status).toBe('failed');
  // Without a time nothing can be salvaged, so the earlier status stays.
  reply = { task: { status: 'running' } };
  await fetchThread(idOf(1));
  expect(store.getState().threads[0]?.status).toBe('failed');
  // A time alone is enough, and the absent status is then read as unknown.
  reply = { task: { updated_at: timeOf(30) } };
  await fetchThread(idOf(1));
  expect(store.getState().threads[0]?.status).toBe('unknown');
  reply = Promise.reject(new Error('offline'));
  await fetchThread(idOf(1));
  expect(errors.map(({ label }) => label)).toEqual(['fetchThread']);
});

test("fetches a thread's subagents once while pushes keep them current", async () => {
  let reply: unknown = { children: [wireThread(2, 10, { parent_task_id: idOf(1) })] };
  const { store, calls, errors, clock } = createTestStore({ answer: () => reply });
  const { fetchChildThreads } = store.getState();
  store.setState({ notificationConnected: true });
  await fetchChildThreads(idOf(1));
  await fetchChildThreads(idOf(1));
  expect(store.getState().threads).toHaveLength(1);
  expect(calls).toHaveLength(1);
  store.setState({ pushEpoch: 2 });
  reply = { children: null };
  await clock.advanceAsync(2000);
  await fetchChildThreads(idOf(1));
  // The reply without a list fails, and its error shows that a second request was made after the
  // new epoch and the two seconds.
  expect(errors.map(({ label }) => label)).toEqual([`fetchChildThreads ${idOf(1)}`]);
});
