import { statusOf } from '@vorn/gateway-api/http-error';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { BACKFILL_PAGE, threads } from '@vorn/gateway-api/threads';
import type { VornState } from '../store/vorn-store';
import { isPassing } from './delivery';

/**
 * Whether a new message is in the thread's queue on the gateway, or in its log after a place. For use after a failed
 * request: the message may have arrived, and only the answer was lost.
 */
export async function hasArrived(http: HttpPort, threadId: string, messageId: string, afterSeq: number) {
  try {
    // Only a change tells what is in the queue, and a new message isn't locked. Messages move from there to the log.
    await threads.patchQueuedMessage(http, threadId, messageId, { lock: false }, { idempotent: true });
    return true;
  } catch (error) {
    if (isPassing(error) && (statusOf(error) ?? 0) < 500) throw error;
    return isLogged(http, threadId, messageId, afterSeq);
  }
}

/** Whether the thread's log has the message after a place. */
export async function isLogged(http: HttpPort, threadId: string, id: string, afterSeq: number): Promise<boolean> {
  const { events, hasMore } = await threads.listEvents(http, threadId, { afterSeq, limit: BACKFILL_PAGE });
  const entries = events as ({ event_id: string; seq: number } | null)[];
  const last = entries.at(-1);
  if (entries.some((entry) => entry?.event_id === id)) return true;
  return last && hasMore ? isLogged(http, threadId, id, last.seq) : false;
}

/** Whether the gateway has told that the message is in the thread's log or queue. */
export function isWithGateway(state: VornState, threadId: string, messageId: string): boolean {
  const isQueued = state.serverQueueByThread.get(threadId)?.some(({ id }) => id === messageId);
  return isQueued || isInLog(state, threadId, messageId);
}

/** Whether the thread's log has the message. It then no longer belongs in the queue, even if a late answer has it there. */
export function isInLog({ messagesByThread }: VornState, threadId: string, messageId: string): boolean {
  const message = messagesByThread.get(threadId)?.get(messageId);
  return message !== undefined && message.seq !== null;
}
