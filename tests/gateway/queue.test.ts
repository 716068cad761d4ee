/*
 * Drives the message queue through the client store, with one or two clients, while the thread's
 * agent waits for an answer. As long as that question is open, queued messages stay where they are
 * and can be moved, locked, edited or removed; answering it lets the agent take them in order.
 * Requests are delayed, refused or robbed of their answers on the way, and the tests then compare
 * the queue, what the user has said and the failures that were reported.
 */
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { openGateway } from '@vorn/gateway/test-client';
import { expect, test } from 'vitest';
import { openLiveClient } from './live-client';
import { signIn } from './sign-in';

type Client = Awaited<ReturnType<typeof openLiveClient>>;

const draft = (prompt: string) => ({ prompt, files: [], attachments: [], imageBlobs: [] });

/** Return a thread's queued messages, and what its user has said, as the client shows both. */
const queueIn = ({ state }: Client, threadId: string) =>
  selectQueuedMessages(state(), threadId).map(({ text }) => text);
/**
 * Sorts by sequence number, with messages that have none yet at the end. Two such messages give
 * NaN, which `sort` treats as equal, so they keep the order of the map.
 */
const saidIn = ({ state }: Client, threadId: string) =>
  [...(state().messagesByThread.get(threadId)?.values() ?? [])]
    .filter(({ kind }) => kind.type === 'user')
    .sort((a, b) => (a.seq ?? Number.POSITIVE_INFINITY) - (b.seq ?? Number.POSITIVE_INFINITY))
    .map(({ content }) => content);

/** Starts a thread whose agent waits for an answer. */
async function startQuestion({ state }: Client): Promise<string> {
  // This prompt makes the agent ask back, and the test can go on only once that prompt is pending.
  await state().createThread({ ...draft('question'), modelId: null });
  const threadId = state().threads[0]?.id ?? '';
  await expect.poll(() => state().pendingPromptsByThread.has(threadId)).toBe(true);
  return threadId;
}

test('two clients arrange one queue, and the agent takes each message once, as both show it', async () => {
  const url = await openGateway();
  const [one, other] = [await openLiveClient(url), await openLiveClient(url)];
  const threadId = await startQuestion(one);
  await other.state().openThread(threadId);
  // Waits until both clients show this queue, then returns the ids in its order. The three ids are
  // there only if the queue holds three messages.
  const showBoth = async (queue: string[]) => {
    await expect.poll(() => [queueIn(one, threadId), queueIn(other, threadId)]).toEqual([queue, queue]);
    return selectQueuedMessages(one.state(), threadId).map(({ id }) => id) as [string, string, string];
  };

  // All at once, each over its own connection.
  await Promise.all(
    ['a', 'b', 'c'].map((text) => one.state().continueThread(threadId, { ...draft(text), queued: true })),
  );
  const [a, b, c] = await showBoth(['a', 'b', 'c']);
  // The two changes may arrive in either order and the result is the same: b is steered to the
  // front, and c stands before a.
  await Promise.all([one.state().reorderQueuedMessages(threadId, c, a), other.state().steerQueuedMessage(threadId, b)]);
  await showBoth(['b', 'c', 'a']);

  expect(await other.state().lockQueuedMessage(threadId, c)).toBe(true);
  expect(await one.state().lockQueuedMessage(threadId, a)).toBe(true);
  // One refusal is set up for each message, so both the unlocking of c and the edit of a meet a
  // 503. Neither may end up among the failures.
  for (const id of [a, c]) {
    await one.client.call('POST', '/_faults', { match: `^PATCH .*${id}`, status: 503, code: 'OVERLOADED' });
  }
  await other.state().unlockQueuedMessage(threadId, c);
  expect(await one.state().editQueuedMessage(threadId, a, 'a, but better', [])).toBe(true);
  await showBoth(['b', 'c', 'a, but better']);

  await other.state().respondToAskUser(threadId, 'Green');
  await showBoth([]);
  // "Green" is missing here because an answer to a question isn't a message of the kind `user`.
  const said = ['question', 'b', 'c', 'a, but better'];
  await expect.poll(() => [saidIn(one, threadId), saidIn(other, threadId)]).toEqual([said, said]);
  expect([...one.failures, ...other.failures]).toEqual([]);
});

test('what the user does to a message that is still on its way happens when it has arrived', async () => {
  const url = await openGateway();
  const one = await openLiveClient(url);
  const threadId = await startQuestion(one);
  const messages = `^POST /api/tasks/${threadId}/messages`;
  await one.client.call('POST', '/_faults', { match: messages, delayMs: 200, times: 2 });
  // Not awaited on purpose: the ids are read right after, while both requests are still held back,
  // so the queue must show a message before the gateway has it.
  const sends = ['a', 'b'].map((text) => one.state().continueThread(threadId, { ...draft(text), queued: true }));
  const [a, b] = selectQueuedMessages(one.state(), threadId).map(({ id }) => id) as [string, string];
  await Promise.all([
    one.state().removeQueuedMessage(threadId, a),
    one.state().editQueuedMessage(threadId, b, 'b, but better', []),
    ...sends,
  ]);
  // No polling here: once those promises are settled, the queue must already be right.
  expect(queueIn(one, threadId)).toEqual(['b, but better']);
  expect(one.failures).toEqual([]);
});

/**
 * Makes a `fetch` whose requests all arrive and are carried out, but the answers to the first `count` sent messages get
 * lost.
 */
function losingAnswers(count: number): typeof fetch {
  let left = count;
  return async (url, request) => {
    // The real request comes first, so the gateway has acted on it before the caller sees an
    // error. Each matching POST counts, a repeated one too, and starting a thread matches as well
    // as sending a message.
    const answer = await fetch(url, request);
    const isSend = request?.method === 'POST' && String(url).includes('/api/tasks');
    if (!isSend || left === 0) return answer;
    left--;
    throw new TypeError('Failed to fetch');
  };
}

test('a send whose answer got lost is no failure, be it a thread, a message or one that waits', async () => {
  const url = await openGateway();
  const person = await signIn(url);
  // Set before the client opens, so that even the thread's creation loses its answer.
  person.config.fetchImpl = losingAnswers(3);
  const one = await openLiveClient(url, { person });
  const threadId = await startQuestion(one);
  expect(await one.state().continueThread(threadId, { ...draft('queued'), queued: true })).toBe(true);
  expect(await one.state().continueThread(threadId, draft('steered'))).toBe(true);
  expect(one.failures).toEqual([]);
  await one.state().respondToAskUser(threadId, 'Green');
  // "steered" was sent last but comes before "queued", which had to wait its turn.
  const said = ['question', 'steered', 'queued'];
  await expect.poll(() => saidIn(one, threadId)).toEqual(said);
  await expect.poll(() => queueIn(one, threadId)).toEqual([]);
});

test.each([
  ...[400, 404, 409, 422, 500].map((status) => ({ name: String(status), trouble: { status } })),
  { name: 'silence', trouble: { silent: true } },
])(
  'a message that fails is back, and the next one arrives, where questions about it meet with $name',
  async ({ trouble }) => {
    const url = await openGateway();
    const person = await signIn(url);
    person.config.random = () => 0;
    const one = await openLiveClient(url, { person });
    const threadId = await startQuestion(one);
    const fault = (match: string, fault: object) => person.client.call('POST', '/_faults', { match, ...fault });
    await fault('^POST .*/messages', { status: 503 });
    // With 1000 refusals or silences, the client can't find out by asking whether a message
    // arrived during this test.
    await fault('^PATCH .*/messages|^GET .*/events', { ...trouble, times: 1000 });
    expect(await one.state().continueThread(threadId, draft('fails'))).toBe(false);
    expect(one.failures).toEqual(['Failed to send message']);

    // Now the messages do arrive, but two answers get lost and questions still fail. Both kinds of
    // sending must succeed nonetheless, and the single failure is still the one from before.
    person.config.fetchImpl = losingAnswers(2);
    for (const queued of [true, false]) {
      expect(await one.state().continueThread(threadId, { ...draft('arrives'), queued })).toBe(true);
    }
    expect(one.failures).toHaveLength(1);
  },
);
