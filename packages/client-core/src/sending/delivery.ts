import { isAbortError } from '@vorn/gateway-api/abort';
import { sleep } from '@vorn/gateway-api/clock';
import { HttpError } from '@vorn/gateway-api/http-error';
import { LIST_PAGE_SIZE } from '@vorn/gateway-api/lists';
import { beginPendingCreate, holdForPendingCreates } from '@vorn/gateway-api/pending-creates';
import type { VThread } from '@vorn/gateway-api/thread';
import { type NewMessage, type NewThread, threads } from '@vorn/gateway-api/threads';
import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-store';
import { findThreadById } from '../threads/thread-selectors';
import { findMessage, isInLog } from './find-message';

type Identified<Message> = Message & { clientEventId: string };

/** How to find out whether the gateway has what it was sent. */
interface Evidence {
  /** Asks the gateway. */
  look(): Promise<boolean>;
  /** Whether a push has already shown that the gateway has it. */
  isTold(): boolean;
}

/** How long a message waits for the previous one to be acknowledged. */
const ANSWER_WAIT_MS = 10_000;
/** How long to find out whether the gateway has a message. After that, the user is told, and gets the text back. */
const DOUBT_MS = 10_000;
const LOOK_PAUSE_MS = 2000;

/**
 * Sends what the user writes to the gateway: each message once, and the messages of a thread in order. A request
 * without an answer may have arrived all the same, and the user shouldn't write it again. So a send fails only when the
 * gateway doesn't have the message, or can't be asked in time.
 */
export function createDelivery({ ports: { http, onHttpError }, clock }: StoreContext, get: () => VornState) {
  const ending = new AbortController();
  /** The message that was last sent to each thread. */
  const lastSends = new Map<string, string>();

  async function sendInTurn(threadId: string, message: Identified<NewMessage>) {
    // Waits for the message before, since requests can overtake one another on their way.
    const turn = holdForPendingCreates(`${threadId} ${lastSends.get(threadId)}`);
    lastSends.set(threadId, message.clientEventId);
    // Requests that change the message wait until the gateway has it.
    const endCreate = beginPendingCreate(message.clientEventId);
    await turn;
    const stopWaiting = clock.after(ANSWER_WAIT_MS, endCreate);
    try {
      ending.signal.throwIfAborted();
      await threads.sendMessage(http, threadId, message);
    } finally {
      stopWaiting();
      endCreate();
    }
  }

  async function ensure(request: Promise<void>, evidence: Evidence) {
    try {
      await request;
    } catch (error) {
      const hasArrived = mayHaveArrived(error) ? await find(evidence) : false;
      if (hasArrived || evidence.isTold()) return;
      if (hasArrived === null) onHttpError('findMessage', error);
      throw error;
    }
  }

  /** Returns whether the gateway has it, or null if that can't be found out in time. */
  async function find({ look, isTold }: Evidence): Promise<boolean | null> {
    const tooLate = sleep(DOUBT_MS, undefined, clock).then(() => null);
    while (!isTold()) {
      try {
        return await Promise.race([look(), tooLate]);
      } catch {
        await sleep(LOOK_PAUSE_MS, undefined, clock); // a failed question says nothing about the message
      }
    }
    return true;
  }

  return {
    createThread: (thread: Identified<NewThread>) =>
      ensure(threads.create(http, thread), {
        // Asking for the thread itself would wait until its creation has ended.
        look: async () => {
          const isThread = ({ id }: VThread) => id === thread.id;
          if ((await threads.list(http)).items.some(isThread)) return true;
          return (await threads.listArchived(http, LIST_PAGE_SIZE, 0)).parsed.items.some(isThread);
        },
        // Only the gateway's record has this time, not the optimistic one.
        isTold: () => Boolean(findThreadById(get(), thread.id)?.lastTransitionAt),
      }),

    sendMessage: (threadId: string, message: Identified<NewMessage>) =>
      ensure(sendInTurn(threadId, message), {
        look: async () => (await findMessage(http, threadId, message.clientEventId)) !== null,
        isTold: () => isWithGateway(get(), threadId, message.clientEventId),
      }),

    /** Messages that have not left yet are not sent: the next session may be another user's. */
    end: () => ending.abort(),
  };
}

/** Returns false if the gateway has refused the request, or if it was never sent. */
export function mayHaveArrived(error: unknown): boolean {
  const isRefusal = error instanceof HttpError && error.status < 500;
  return !isRefusal && !isAbortError(error);
}

/** Whether the gateway has told that the message is in the thread's log or queue. */
export function isWithGateway(state: VornState, threadId: string, messageId: string): boolean {
  const isQueued = state.serverQueueByThread.get(threadId)?.some(({ id }) => id === messageId);
  return isQueued || isInLog(state, threadId, messageId);
}
