import { expect, test } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';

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

test('a comment is joined with what the service has by now, and a rating is one request', async () => {
  const written = { event_id: eventId, rating: -1, comment: 'Kind' };
  const { store, calls } = createTestStore({ answer: () => ({ feedback: [written] }) });
  const { setResponseFeedback } = store.getState();
  await setResponseFeedback('thread', eventId, { rating: 1 });
  await setResponseFeedback('thread', eventId, { comment: 'Short' }, ['']);
  expect(calls.map(({ method, body }) => body ?? method)).toEqual([
    { rating: 1, comment: '' },
    'GET',
    { rating: -1, comment: 'Kind\nShort' },
  ]);
  expect(store.getState().feedbackByEvent.get(eventId)?.comment).toBe('Kind\nShort');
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
    expect(calls.at(-1)?.body).toEqual({ rating, comment: '' });
    await answers.shift()?.({});
  }
});

test('a list that is late does not bring back an earlier rating', async () => {
  const { store, answers, clock } = createWaitingStore();
  void store.getState().hydrateThreadFeedback('thread');
  void store.getState().setResponseFeedback('thread', eventId, { rating: 1 });
  await clock.advanceAsync(0);
  await answers[0]?.({ feedback: [{ event_id: eventId, rating: -1, comment: '' }] });
  await answers[1]?.({});
  expect(store.getState().feedbackByEvent.get(eventId)?.rating).toBe(1);
});
