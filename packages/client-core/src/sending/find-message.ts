import { statusOf } from '@vorn/gateway-api/http-error';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { BACKFILL_PAGE, threads } from '@vorn/gateway-api/threads';
import type { VornState } from '../store/vorn-store';

/**
 * Returns a message as it is in the thread's queue or log on the gateway, or null if it is in neither. For use after a
 * failed request: the gateway may have done what was asked, and only its answer was lost.
 */
export async function findMessage(http: HttpPort, threadId: string, messageId: string) {
  // Asks in this order, since messages move from the queue to the log.
  return (await findQueued(http, threadId, messageId)) ?? (await findLogged(http, threadId, messageId));
}

async function findQueued(http: HttpPort, threadId: string, messageId: string) {
  try {
    // An empty change returns the message as it is.
    return await threads.patchQueuedMessage(http, threadId, messageId, {}, { idempotent: true });
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

async function findLogged(http: HttpPort, threadId: string, messageId: string) {
  const { events } = await threads.listEvents(http, threadId, { order: 'desc', limit: BACKFILL_PAGE });
  const event = events.find((row) => (row as { event_id?: unknown } | null)?.event_id === messageId);
  const message = parseThreadEvent(event);
  return message?.type === 'user.message' ? { text: message.payload.text, locked: false } : null;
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
