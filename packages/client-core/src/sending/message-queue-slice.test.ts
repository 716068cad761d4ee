/*
 * Drives the queue slice through a test thread and checks what the user would see while the
 * gateway's answer, the feed and the clock arrive in different orders. Most tests fill the queue
 * with `bootstrapQueue`, start a change without awaiting it, and look at the queue while the
 * change is only pending. They then play the feed by calling the ingest methods, settle the
 * request by hand, and compare the queue, the transcript, the emitted events and the requests
 * made. The order of these steps is what each test is about, so moving a line usually changes the
 * case that is tested.
 */
import { expect, test } from 'vitest';
import type { VornState } from '../store/vorn-store';
import { selectQueuedMessages } from './message-queue-slice';
import {
  awaitedAnswer,
  idNamed,
  logWith,
  lostAnswer,
  openTestThread,
  queuedMessage,
  refusal,
  THREAD,
} from './test-sending';

/**
 * The seconds are padded to two digits to keep the string a valid ISO time, so it works for 0 to
 * 59. A higher number makes a row newer than the same row with a lower one.
 */
const at = (seconds: number) => ({ updated_at: `2026-03-01T10:00:${String(seconds).padStart(2, '0')}.000Z` });
/**
 * All three rows carry second 0, so a row for the same message with `at(1)` counts as a newer
 * version of it.
 */
const abc = [queuedMessage('a', 1, at(0)), queuedMessage('b', 2, at(0)), queuedMessage('c', 3, at(0))];

/** The queue a, b, c, and a request that is answered when the test says so. */
function openQueue() {
  // One promise answers every request of the test. Settling it therefore ends all requests under
  // way at once, and later requests get the same result.
  const answer = awaitedAnswer();
  const thread = openTestThread({ answer: () => answer.promise });
  thread.state().bootstrapQueue(THREAD, abc);
  return { ...thread, answer };
}

type Queue = ReturnType<typeof openTestThread>;

test('a moved message stands in its new place at once, and the other rows follow with the answer', async () => {
  const { state, queue, answer, calls } = openQueue();
  // Not awaited, because the new order has to show while the request is still open.
  const moved = state().reorderQueuedMessages(THREAD, idNamed('c'), idNamed('a'));
  expect(queue()).toEqual(['c', 'a', 'b']);
  expect(calls[0]?.body).toEqual({ before: idNamed('a') });
  answer.resolve(queuedMessage('c', 1, at(1)));
  await moved;
  expect(queue()).toEqual(['c', 'a', 'b']);
  // The order alone would not prove enough. The answer brings only "c" with key 1, while "a" still
  // had key 1 and "b" key 2. The keys become 1, 2, 3 only because the other rows are renumbered
  // along with it.
  expect(
    state()
      .serverQueueByThread.get(THREAD)
      ?.map(({ sort_key }) => sort_key),
  ).toEqual([1, 2, 3]);
});

test('an answer that comes while the feed tells of the same move mixes nothing up', async () => {
  const { state, answer } = openQueue();
  const moved = state().reorderQueuedMessages(THREAD, idNamed('a'), idNamed('c'));
  state().ingestQueuedMessage(THREAD, queuedMessage('b', 1, at(1)));
  state().ingestQueuedMessage(THREAD, queuedMessage('c', 2, at(1)));
  // The two feed rows have already replaced the list that was there when the request left. The
  // slice notices this and skips its own renumbering, so the answer adds just the row "a" with key
  // 3.
  answer.resolve(queuedMessage('a', 3, at(1)));
  await moved;
  expect(
    state()
      .serverQueueByThread.get(THREAD)
      ?.map(({ text, sort_key }) => text + sort_key),
  ).toEqual(['b1', 'c2', 'a3']);
});

test('an answer that comes after newer changes of another client undoes none of them', async () => {
  const { state, queue, answer } = openQueue();
  const moved = state().reorderQueuedMessages(THREAD, idNamed('c'), idNamed('a'));
  // The feed first reports the whole move that this client asked for, giving c1, a2, b3 at second
  // 1, although its answer is still open.
  for (const row of [queuedMessage('c', 1, at(1)), queuedMessage('a', 2, at(1)), queuedMessage('b', 3, at(1))]) {
    state().ingestQueuedMessage(THREAD, row);
  }
  // Someone moves "a" to the front again.
  state().ingestQueuedMessage(THREAD, queuedMessage('a', 1, at(2)));
  state().ingestQueuedMessage(THREAD, queuedMessage('c', 2, at(2)));
  // This row is from second 1, but the stored "c" is from second 2 and has key 2. Taking it in
  // would give "c" key 1, the same as "a".
  answer.resolve(queuedMessage('c', 1, at(1)));
  await moved;
  expect(queue()).toEqual(['a', 'c', 'b']);
});

test('an answer does not bring back a message that was removed meanwhile', async () => {
  const { state, queue, answer, events } = openQueue();
  const isLocked = state().lockQueuedMessage(THREAD, idNamed('b'));
  state().ingestQueuedRemoval(THREAD, idNamed('b'));
  answer.resolve(queuedMessage('b', 2, { ...at(1), locked: true }));
  // The request itself succeeds. The result is false because the message is no longer among the
  // queued ones, so there is nothing left to edit.
  expect(await isLocked).toBe(false);
  expect(queue()).toEqual(['a', 'c']);
  expect(events).toEqual([{ name: 'queuedRowRemoved', threadId: THREAD, id: idNamed('b'), reason: 'removed' }]);
});

test('a message that shows as sent, and waits, goes when someone takes it out of the queue', async () => {
  const { state, queue, transcript, clock } = openQueue();
  for (const [index, text] of ['d', 'e'].entries()) {
    state().insertOptimisticUserMessage(THREAD, { eventId: idNamed(text), content: text });
    // The keys continue after "c": "d" gets 4 and "e" gets 5. Both messages are now in the
    // server's queue and in the transcript, and the selector hides them from the tray.
    state().ingestQueuedMessage(THREAD, queuedMessage(text, 4 + index));
  }
  expect([queue(), transcript()]).toEqual([
    ['a', 'b', 'c'],
    ['d', 'e'],
  ]);
  // Hiding sent messages filters into a new array on each call. The same list must come back while
  // nothing changes, or whatever compares by identity would see a change each time.
  expect(selectQueuedMessages(state(), THREAD)).toBe(selectQueuedMessages(state(), THREAD));
  state().ingestQueuedRemoval(THREAD, idNamed('d'));
  expect(transcript()).toEqual(['e']);
  state().bootstrapQueue(THREAD, abc);
  // "e" is missing from the new snapshot but is dropped only after a wait of 2000 ms, which starts
  // again if the feed is still behind. 5000 ms covers the first check and one repeat at 4000.
  await clock.advanceAsync(5000);
  expect(transcript()).toEqual([]);
});

test('a refused change is taken back and told', async () => {
  const { state, queue, answer, events } = openQueue();
  const changes = [
    state().steerQueuedMessage(THREAD, idNamed('c')),
    state().removeQueuedMessage(THREAD, idNamed('a')),
    state().steerQueuedMessage(THREAD, idNamed('b')),
  ];
  expect(queue()).toEqual(['c', 'b']);
  // Status 429 is not the 404 that removing and locking treat specially, so each of the three
  // changes fails. The failures are reported as events and the promises still resolve, which is
  // why `Promise.all` does not reject.
  answer.reject(refusal(429));
  await Promise.all(changes);
  expect(queue()).toEqual(['a', 'b', 'c']);
  // Sorted so that the test does not depend on which failure is reported first.
  expect(events.map((event) => 'op' in event && event.op).sort()).toEqual([
    'removeQueuedMessage',
    'steerQueuedMessage',
    'steerQueuedMessage',
  ]);
  expect(state().pendingTrayMutations).toEqual([]);
});

/** What the feed may tell of the message "b". */
const tells = (more: object) => (state: VornState) => state.ingestQueuedMessage(THREAD, queuedMessage('b', 2, more));
/**
 * Puts the message into the transcript and takes it out of the queue. With no row left, the edit
 * compares its text with the transcript's content. "B " counts as saved because both sides are
 * trimmed.
 */
const takes = (content: string) => (state: VornState) => {
  state.insertOptimisticUserMessage(THREAD, { eventId: idNamed('b'), content });
  state.pruneQueuedOnPromotion(THREAD, idNamed('b'));
};

// An edit saves the text and unlocks in one request. A row that has the new text but is still
// locked is therefore no proof that this edit arrived, and a removed message leaves nothing to
// compare with.
test.each([
  { name: 'the agent took it with the new text', tell: takes('B '), isSaved: true },
  { name: 'the agent took it with the old text', tell: takes('b'), isSaved: false },
  {
    name: 'it was removed',
    tell: (state: VornState) => state.ingestQueuedRemoval(THREAD, idNamed('b')),
    isSaved: false,
  },
  { name: 'only the answer got lost', tell: tells({ ...at(1), text: 'B' }), isSaved: true },
  { name: 'it waits unchanged', tell: tells({ ...at(1), locked: true }), isSaved: false },
  { name: 'it has that text but waits locked', tell: tells({ ...at(1), text: 'B', locked: true }), isSaved: false },
])('an edit without an answer, where $name, is saved: $isSaved', async ({ tell, isSaved }) => {
  const answer = awaitedAnswer();
  const { state, queue, events, calls } = openTestThread({ answer: () => answer.promise });
  state().bootstrapQueue(THREAD, abc);
  const edit = state().editQueuedMessage(THREAD, idNamed('b'), 'B', []);
  expect(queue()).toEqual(['a', 'B', 'c']);
  tell(state());
  // The feed must have spoken before this, since the edit looks at the state once, when its
  // request fails, and does not ask the gateway.
  answer.reject(lostAnswer());
  expect(await edit).toBe(isSaved);
  expect(events.filter(({ name }) => name === 'opFailed')).toHaveLength(isSaved ? 0 : 1);
  expect(calls).toHaveLength(1);
});

test.each([
  { name: 'removed by an earlier request', log: { events: [] }, failures: 0 },
  { name: 'taken by the agent', log: logWith(idNamed('b'), 'b'), failures: 1 },
])('a message that was $name can be removed from the tray', async ({ log, failures }) => {
  const { state, queue, events } = openTestThread({
    answer({ method }) {
      if (method === 'GET') return log;
      throw refusal(404);
    },
  });
  // The row exists only as a pending insert, so a successful removal has to clear that insert and
  // not just a server row.
  state().insertOptimisticQueuedMessage(THREAD, { id: idNamed('b'), text: 'b' });
  await state().removeQueuedMessage(THREAD, idNamed('b'));
  expect(queue()).toEqual(failures ? ['b'] : []);
  expect(events.filter(({ name }) => name === 'opFailed')).toHaveLength(failures);
  // A 404 on locking or unlocking means that the message has left the queue. Neither counts as a
  // failure, so unlocking ends without a repeat and the number of events stays as it was.
  await state().unlockQueuedMessage(THREAD, idNamed('b'));
  expect(await state().lockQueuedMessage(THREAD, idNamed('b'))).toBe(false);
  expect(events.filter(({ name }) => name === 'opFailed')).toHaveLength(failures);
});

test.each([
  { until: 'it works', meanwhile: () => {}, requests: 3 },
  { until: 'the message has gone', meanwhile: ({ state }: Queue) => state().ingestQueuedRemoval(THREAD, idNamed('b')) },
  {
    until: 'it is edited again',
    meanwhile: ({ state }: Queue) => void state().lockQueuedMessage(THREAD, idNamed('b')),
  },
])('a refused unlocking is told once, and repeated until $until', async ({ meanwhile, requests = 1 }) => {
  // With two refusals, the requests leave at 0, 10,000 and 20,000 ms, and the third works. In the
  // other cases the loop stops after its first pause, before it asks again.
  let failures = 2;
  const queue = openTestThread({
    answer({ body }) {
      if ((body as { lock?: boolean }).lock) return queuedMessage('b', 2, { ...at(1), locked: true });
      if (failures-- > 0) throw refusal(403);
      return queuedMessage('b', 2, at(1));
    },
  });
  queue.state().bootstrapQueue(THREAD, [queuedMessage('b', 2, { ...at(0), locked: true })]);
  const isFree = queue.state().unlockQueuedMessage(THREAD, idNamed('b'));
  // Lets the first refusal be reported, so that what happens next falls into the 10,000 ms pause.
  await queue.clock.advanceAsync(1000);
  meanwhile(queue);
  await queue.clock.advanceAsync(60_000);
  await isFree;
  // Requests that lock are left out, as editing again sends one of its own.
  expect(queue.calls.filter(({ body }) => !(body as { lock?: boolean }).lock)).toHaveLength(requests);
  expect(queue.events.filter(({ name }) => name === 'opFailed')).toHaveLength(1);
});

test('what is asked about one message reaches the gateway in that order', async () => {
  const { state, answer, calls } = openQueue();
  const isLocked = state().lockQueuedMessage(THREAD, idNamed('b'));
  const isSaved = state().editQueuedMessage(THREAD, idNamed('b'), 'B', []);
  void state().steerQueuedMessage(THREAD, idNamed('c'));
  await Promise.resolve();
  // The edit of "b" is held back until the lock of "b" is answered. The steering of "c" does not
  // wait, because requests queue up per message.
  expect(calls.map(({ body }) => body)).toEqual([{ lock: true }, { steer: true }]);
  answer.resolve(queuedMessage('b', 2, at(1)));
  expect([await isLocked, await isSaved]).toEqual([true, true]);
  expect(calls.at(-1)?.body).toMatchObject({ prompt: 'B', lock: false });
});

test('a new connection tells the whole queue, but not what is on its way to it', () => {
  const { state, queue } = openQueue();
  // "c" is already in the tray, so this adds no pending insert, and "c" goes with the next
  // snapshot like "a" and "b".
  state().insertOptimisticQueuedMessage(THREAD, { id: idNamed('c'), text: 'c' });
  state().insertOptimisticQueuedMessage(THREAD, { id: idNamed('d'), text: 'd' });
  state().insertOptimisticQueuedMessage(THREAD, { id: idNamed('e'), text: 'e' });
  state().insertOptimisticUserMessage(THREAD, { eventId: idNamed('f'), content: 'f' });
  state().bootstrapQueue(THREAD, [queuedMessage('d', 4), queuedMessage('f', 5)]);
  expect(queue()).toEqual(['d', 'e']);
  // "d" became a server row with the first snapshot, which ended its pending insert, so an empty
  // snapshot removes it. "e" has never been in a snapshot and stays pending.
  state().bootstrapQueue(THREAD, []);
  expect(queue()).toEqual(['e']);
});

test('a message that was removed while its own answer was late goes, once a new connection does not know it', async () => {
  const { state, queue, clock } = openQueue();
  for (const text of ['d', 'e']) state().insertOptimisticQueuedMessage(THREAD, { id: idNamed(text), text });
  state().bootstrapQueue(THREAD, abc);
  // Both were missing when the feed connected, so confirming them does not make them server rows.
  // It starts a wait of 2000 ms, after which an insert that is still pending is dropped. The
  // feed's row for "e" ends its insert in time; "d" gets none.
  for (const text of ['d', 'e']) state().confirmQueuedMessage(THREAD, idNamed(text));
  expect(queue()).toEqual(['a', 'b', 'c', 'd', 'e']);
  state().ingestQueuedMessage(THREAD, queuedMessage('e', 4)); // "e" was only on its way
  await clock.advanceAsync(5000);
  expect(queue()).toEqual(['a', 'b', 'c', 'e']);
});

test('when its thread fails, what was sent waits again, in order, until the log has it after all', () => {
  const { state, queue, transcript } = openQueue();
  for (const text of ['d', 'e']) state().insertOptimisticUserMessage(THREAD, { eventId: idNamed(text), content: text });
  state().ingestQueuedMessage(THREAD, queuedMessage('d', 4, { attachments: [{ name: 'x' }] }));
  expect(queue()).toEqual(['a', 'b', 'c']);
  state().applyThreadTransition(THREAD, 'failed', null, '2026-03-01T10:00:00.000Z');
  expect([queue(), transcript()]).toEqual([['a', 'b', 'c', 'd', 'e'], []]);
  // Index 3 is "d". Its attachment survives because its server row is shown again, whereas an
  // optimistic insert would have been given only an id and a text.
  expect(selectQueuedMessages(state(), THREAD)[3]?.attachments).toHaveLength(1);
  state().pruneQueuedOnPromotion(THREAD, idNamed('d'));
  expect(queue()).toEqual(['a', 'b', 'c', 'e']);
});
