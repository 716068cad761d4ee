import { statusOf } from '@vorn/gateway-api/http-error';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { BACKFILL_PAGE, parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import type { VornState } from '../store/vorn-store';

/**
 * A message as the gateway has it, in the thread's queue or in its log; null when it has none. For requests that failed:
 * the gateway may have done what was asked, and only its answer got lost.
 */
export async function findMessage(http: HttpPort, threadId: string, messageId: string) {
  // In this order, which is the message's own.
  return (await findQueued(http, threadId, messageId)) ?? (await findLogged(http, threadId, messageId));
}

async function findQueued(http: HttpPort, threadId: string, messageId: string) {
  try {
    // Changes nothing, and answers the message.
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

/** The thread's feed has told of the message. It has left the queue for good, whatever a late answer says. */
export function isInLog({ messagesByThread }: VornState, threadId: string, messageId: string): boolean {
  const message = messagesByThread.get(threadId)?.get(messageId);
  return message !== undefined && message.seq !== null;
}
