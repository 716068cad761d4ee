import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore, type GatewayCall } from '../store/test-store';

const uuid = (number: number) => `3f1c2b4a-0000-4000-8000-00000000000${number}`;
const row = (number: number, requestedAt: string) => ({
  prompt_id: uuid(number),
  task_id: uuid(9),
  tool_use_id: 'call',
  asker_label: 'Grace',
  content: { questions: [] },
  requested_at: requestedAt,
});

async function openInbox(answer: (call: GatewayCall) => unknown) {
  const test = createTestStore({ answer });
  test.store.setState({ featureFlags: { cross_user_asks: true } });
  await test.store.getState().fetchAsks();
  return { ...test, promptIds: () => test.store.getState().incomingAsks.map(({ promptId }) => promptId) };
}

test('stays closed to users without the feature', async () => {
  const { store, calls } = createTestStore();
  await store.getState().fetchAsks();
  expect(calls).toEqual([]);
  expect(store.getState().asksLoaded).toBe(false);
});

test('shows the newest first, tells of rows that cannot be read, and puts back what was not answered', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const asks = [row(1, '2026-01-01'), { prompt_id: 'x' }, row(2, '2026-01-03'), null, row(3, '2026-01-02')];
  const { store, events, promptIds } = await openInbox(() => ({ asks }));
  expect(promptIds()).toEqual([uuid(2), uuid(3), uuid(1)]);
  expect(events).toEqual([{ name: 'rowsDropped', kind: 'ask', count: 2 }]);

  const { dismissAsk, restoreAsk } = store.getState();
  const ask = dismissAsk(uuid(3));
  expect(promptIds()).toEqual([uuid(2), uuid(1)]);
  expect(dismissAsk(uuid(3))).toBeNull();
  if (ask) for (const _ of [1, 2]) restoreAsk(ask);
  expect(promptIds()).toEqual([uuid(2), uuid(3), uuid(1)]);
});

test('a list that is late brings back no question that was answered, and hides none that is new', async () => {
  const { store, answers, clock } = createWaitingStore();
  store.setState({ featureFlags: { cross_user_asks: true } });
  const { fetchAsks, dismissAsk, restoreAsk } = store.getState();
  const promptIds = () => store.getState().incomingAsks.map(({ promptId }) => promptId);
  const [answered, open, added] = [row(1, '2026-01-01'), row(2, '2026-01-02'), row(3, '2026-01-03')];
  void fetchAsks();
  await clock.advanceAsync(0);
  dismissAsk(uuid(1));
  void fetchAsks();
  await answers[0]?.({ asks: [open, answered] });
  expect(promptIds()).toEqual([uuid(2)]);
  await answers[1]?.({ asks: [added, open, answered] });
  expect(promptIds()).toEqual([uuid(3), uuid(2)]);

  const ask = dismissAsk(uuid(2));
  if (ask) restoreAsk(ask);
  void fetchAsks();
  await clock.advanceAsync(0);
  await answers[2]?.({ asks: [open] });
  expect(promptIds()).toEqual([uuid(2)]);
});

test('a question comes back after a failed answer unless a list has shown meanwhile that nobody asks it any more', async () => {
  let open = [row(1, '2026-01-01'), row(2, '2026-01-02')];
  const { store, promptIds } = await openInbox(() => ({ asks: open }));
  const { fetchAsks, dismissAsk, restoreAsk } = store.getState();
  const dismissed = [dismissAsk(uuid(1)), dismissAsk(uuid(2))];
  open = [row(2, '2026-01-02')];
  await fetchAsks();
  expect(dismissed.map((ask) => ask && restoreAsk(ask))).toEqual([false, true]);
  expect(promptIds()).toEqual([uuid(2)]);
});

test('a list that comes after a later one changes nothing', async () => {
  const { store, answers, clock } = createWaitingStore();
  store.setState({ featureFlags: { cross_user_asks: true } });
  void store.getState().fetchAsks();
  await clock.advanceAsync(0);
  void store.getState().fetchAsks();
  await clock.advanceAsync(10_000); // the longest time for which the first request delays the second
  await answers[1]?.({ asks: [row(1, '2026-01-01')] });
  await answers[0]?.({ asks: [] });
  expect(store.getState().incomingAsks).toHaveLength(1);
});

test('what was written to a question that a new list no longer has is told of', async () => {
  const question = { question: 'Why?', header: null, freetext: true, options: null, multi_select: false };
  let open = [1, 2].map((number) => ({ ...row(number, '2026-01-01'), content: { questions: [question] } }));
  const { store, events } = await openInbox(() => ({ asks: open }));
  const { incomingAsks, surfaceIncomingAsk, draftPromptAnswer, fetchAsks } = store.getState();
  for (const ask of incomingAsks) {
    surfaceIncomingAsk(ask);
    draftPromptAnswer(ask.promptId, `Half of ${ask.promptId}`);
  }
  open = open.slice(1);
  await fetchAsks();
  expect([...store.getState().pendingPromptsByThread.keys()]).toEqual([uuid(2)]);
  expect(events).toMatchObject([{ name: 'answerLeftOver', text: `Half of ${uuid(1)}`, asker: 'Grace' }]);
});

test('knows the thread that works on a question, and hands none over twice', async () => {
  const { store, errors, calls } = await openInbox(({ method, path }) => {
    if (method === 'GET') return { asks: [row(1, '2026-01-01'), row(2, '2026-01-02')] };
    if (path.includes(uuid(2))) throw new Error('refused');
    return { task_id: uuid(5) };
  });
  const { delegateAsk } = store.getState();
  expect(await Promise.all([delegateAsk(uuid(1)), delegateAsk(uuid(1))])).toEqual([uuid(5), null]);
  expect(await delegateAsk(uuid(2))).toBeNull();
  expect(calls.filter(({ method }) => method === 'POST')).toHaveLength(2);
  expect(store.getState().delegatingAskIds.size).toBe(0);
  expect(store.getState().incomingAsks.map((ask) => ask.delegateThreadId)).toEqual([null, uuid(5)]);
  expect(errors).toMatchObject([{ label: 'delegateAsk' }]);
});
