import { statusOf } from '@vorn/gateway-api/http-error';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { BACKFILL_PAGE, parseThreadEvent } from '@vorn/gateway-api/thread-events';
import { threads } from '@vorn/gateway-api/threads';
import type { StorePorts } from '../store/store-context';

/**
 * A message as the gateway has it: in the thread's queue, or in its log. For requests that failed, since the gateway may
 * have done what was asked and only its answer got lost. Null when there is no such message or the gateway can't be
 * reached.
 */
export async function findMessage({ http, onHttpError }: StorePorts, threadId: string, messageId: string) {
  try {
    // In this order, which is the message's own.
    return (await findQueued(http, threadId, messageId)) ?? (await findInLog(http, threadId, messageId));
  } catch (error) {
    onHttpError('findMessage', error);
    return null;
  }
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

async function findInLog(http: HttpPort, threadId: string, messageId: string) {
  const { events } = await threads.listEvents(http, threadId, { order: 'desc', limit: BACKFILL_PAGE });
  const event = events.find((row) => (row as { event_id?: unknown } | null)?.event_id === messageId);
  const message = parseThreadEvent(event);
  return message?.type === 'user.message' ? { text: message.payload.text, locked: false } : null;
}
