import { HttpError } from '@vorn/gateway-api/http-error';
import { QueuedMessageInfoSchema } from '@vorn/gateway-api/queued-message';
import { VThreadSchema } from '@vorn/gateway-api/thread';
import { selectThreadMessages } from '../feed/messages-slice';
import type { ThreadFeedPort } from '../feed/thread-feed-socket';
import { createTestStore, type GatewayCall } from '../store/test-store';
import { selectQueuedMessages } from './message-queue-slice';

export const THREAD = idNamed('the thread');

/** Returns an id that depends only on the name. */
export function idNamed(name: string): string {
  const digits = [...name].map((letter) => letter.charCodeAt(0).toString(16).padStart(2, '0')).join('');
  return `00000000-0000-4000-8000-${digits.slice(-12).padStart(12, '0')}`;
}

export function queuedMessage(text: string, sort_key: number, more: object = {}) {
  return QueuedMessageInfoSchema.parse({ id: idNamed(text), text, sort_key, ...more });
}

/** A page of the thread's log, with this message in it. */
export const logWith = (id: string, text: string) => ({
  events: [
    {
      type: 'user.message',
      durable: true,
      event_id: id,
      seq: 7,
      schema_version: 1,
      timestamp: '',
      provenance: { actor: 'system' },
      payload: { text },
    },
  ],
});

export const refusal = (status: number, code = 'REFUSED') =>
  new HttpError(status, { code, message: code, retryable: false }, null);

/** The request may or may not have reached the gateway. */
export const lostAnswer = () => new TypeError('Failed to fetch');

/** An answer for which the caller waits until the test gives it. */
export function awaitedAnswer() {
  let resolve = (_: unknown) => {};
  let reject = (_: Error) => {};
  const promise = new Promise<unknown>((...settle) => {
    [resolve, reject] = settle;
  });
  return { promise, resolve, reject };
}

/** For tests: a store with one thread. */
export function openTestThread({ answer, thread }: { answer?(call: GatewayCall): unknown; thread?: object } = {}) {
  const followed: string[] = [];
  const threadFeed: ThreadFeedPort = {
    open: (threadId) => followed.push(threadId),
    close() {},
    rearm() {},
    getPinnedThreadIds: () => [],
  };
  const test = createTestStore({ answer, ports: { threadFeed } });
  const state = () => test.store.getState();
  const then = '1970-01-01T00:00:00.000Z';
  const row = { id: THREAD, prompt: '', status: 'completed', completed_at: then, updated_at: then, ...thread };
  state().upsertThread(VThreadSchema.parse(row));
  return {
    ...test,
    state,
    /** The threads whose feeds were opened. */
    followed,
    /** The texts that the user sees in the queue and in the transcript. */
    queue: () => selectQueuedMessages(state(), THREAD).map(({ text }) => text),
    transcript: () => [...(selectThreadMessages(state(), THREAD)?.values() ?? [])].map(({ content }) => content),
    /** Makes the thread's log have the message. */
    confirm(id: string) {
      const rows = selectThreadMessages(state(), THREAD);
      const row = rows?.get(id);
      if (!row) throw new Error(`There is no message ${id}.`);
      const messages = new Map(rows).set(id, { ...row, seq: 7 });
      test.store.setState({ messagesByThread: new Map(state().messagesByThread).set(THREAD, messages) });
    },
  };
}
