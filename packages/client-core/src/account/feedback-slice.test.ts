import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { expect, test, vi } from 'vitest';
import { createTestStore, createWaitingStore, type GatewayCall, shareMachine } from '../store/test-store';

const eventId = '00000000-0000-4000-8000-000000000001';

test('feedback that can not be saved goes back to what was saved, and says so', async () => {
  const saved = { event_id: eventId, rating: 1, comment: 'Good' };
  const { store, events } = createTestStore({
    answer({ method }) {
      if (method === 'PUT') throw new Error('refused');
      return { feedback: [saved] };
    },
  });
  const { hydrateThreadFeedback, setResponseFeedback } = store.getState();
  await hydrateThreadFeedback('thread');
  const edits = [
    setResponseFeedback('thread', eventId, { rating: -1 }),
    setResponseFeedback('thread', eventId, { comment: 'Worse' }),
  ];
  expect(store.getState().feedbackByEvent.get(eventId)).toEqual({ rating: -1, comment: 'Worse' });
  await Promise.all(edits);
  expect(store.getState().feedbackByEvent.get(eventId)).toEqual({ rating: 1, comment: 'Good' });
  expect(events.map(({ name }) => name)).toEqual(['opFailed', 'opFailed']);
});

test('neither a rating nor a comment replaces what another window has written meanwhile', async () => {
  const written = { event_id: eventId, rating: 0, comment: 'Kind' };
  const { store, calls } = createTestStore({ answer: () => ({ feedback: [written] }) });
  const { setResponseFeedback } = store.getState();
  await setResponseFeedback('thread', eventId, { rating: 1 });
  expect(calls.at(-1)?.body).toEqual({ rating: 1, comment: 'Kind' });
  await setResponseFeedback('thread', eventId, { comment: 'Short' }, ['']);
  expect(calls.at(-1)?.body).toEqual({ rating: 0, comment: 'Kind\nShort' });
  expect(store.getState().feedbackByEvent.get(eventId)?.comment).toBe('Kind\nShort');
});

test('texts that others write, too, are not sent twice: the first request could arrive after what they have saved', async () => {
  const json = vi.fn<HttpPort['json']>(async () => ({ feedback: [], settings: {} }));
  const { store } = createTestStore({ ports: { http: { json, async *stream() {} } } });
  const { setResponseFeedback, setGlobalInstructions, setShareUsageData } = store.getState();
  await setResponseFeedback('thread', eventId, { rating: 1 });
  await setResponseFeedback('thread', eventId, { comment: 'Kind' }, ['']);
  await setShareUsageData(false);
  await setGlobalInstructions('Be brief', ['']);
  const isRepeated = json.mock.calls.flatMap(([method, , , options]) => (method === 'GET' ? [] : options?.idempotent));
  expect(isRepeated).toEqual([true, false, true, false]);
});

test('taking a rating back deletes the entry and tells the gateway', async () => {
  let saved: unknown[] = [];
  const { store, calls } = createTestStore({
    answer({ method, body }) {
      if (method === 'PUT') saved = [{ event_id: eventId, ...(body as object) }];
      return { feedback: saved };
    },
  });
  await store.getState().setResponseFeedback('thread', eventId, { rating: 1 });
  await store.getState().setResponseFeedback('thread', eventId, { rating: 0 });
  expect(store.getState().feedbackByEvent.size).toBe(0);
  expect(calls.at(-1)).toEqual({
    method: 'PUT',
    path: `/api/tasks/thread/feedback/${eventId}`,
    body: { rating: 0, comment: '' },
  });
});

test('a rating that is changed at once is sent after the first, which may have to be repeated', async () => {
  const { store, answers, calls, clock } = createWaitingStore();
  for (const rating of [1, -1] as const) void store.getState().setResponseFeedback('thread', eventId, { rating });
  await clock.advanceAsync(0);
  for (const rating of [1, -1]) {
    await answers.shift()?.({ feedback: [] });
    expect(calls.at(-1)?.body).toEqual({ rating, comment: '' });
    await answers.shift()?.({});
  }
});

test.each([
  ['one window', [0, 0]],
  ['two windows', [0, 1]],
] as const)(
  'a rating and a comment are both saved, however slowly, when they are given at %s',
  async (_, [rater, critic]) => {
    const stored = { event_id: eventId, rating: 0, comment: '' };
    const clock = createDrivenClock();
    const answer = async ({ method, body }: GatewayCall) => {
      const read = { ...stored };
      await clock.advanceAsync(15_000);
      return method === 'PUT' ? Object.assign(stored, body) : { feedback: [read] };
    };
    const machine = shareMachine();
    const windows = [0, 1].map(() => createTestStore({ answer, ports: { clock, ...machine } }).store);
    await Promise.all([
      windows[rater]?.getState().setResponseFeedback('thread', eventId, { rating: 1 }),
      windows[critic]?.getState().setResponseFeedback('thread', eventId, { comment: 'Kind' }),
    ]);
    expect(stored).toMatchObject({ rating: 1, comment: 'Kind' });
  },
);

test('a rating is saved on a slow network, too', async () => {
  const { store, answers, calls, clock } = createWaitingStore();
  const rated = store.getState().setResponseFeedback('thread', eventId, { rating: 1 });
  await clock.advanceAsync(20_000);
  await answers[0]?.({ feedback: [] });
  await answers[1]?.({ feedback: [] }); // asked again, since the first answer may have been out of date
  await answers[2]?.({});
  expect(await rated).toBe(true);
  expect(calls.at(-1)?.body).toEqual({ rating: 1, comment: '' });
});

test('a list that is late does not bring back an earlier rating', async () => {
  const { store, answers, clock } = createWaitingStore();
  void store.getState().hydrateThreadFeedback('thread');
  void store.getState().setResponseFeedback('thread', eventId, { rating: 1 });
  await clock.advanceAsync(0);
  await answers[1]?.({});
  await answers[0]?.({ feedback: [{ event_id: eventId, rating: -1, comment: '' }] });
  await answers[1]?.({});
  expect(store.getState().feedbackByEvent.get(eventId)?.rating).toBe(1);
});
