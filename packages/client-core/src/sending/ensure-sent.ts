import { HttpError } from '@vorn/gateway-api/http-error';
import type { StorePorts } from '../store/store-context';
import type { VornState } from '../store/vorn-state';
import { findMessage } from './find-message';

/** Fails as the request that sends the message does, unless the gateway turns out to have the message. */
export async function ensureSent(
  request: Promise<void>,
  { ports, get, threadId, messageId }: { ports: StorePorts; get: () => VornState; threadId: string; messageId: string },
) {
  try {
    await request;
  } catch (error) {
    const isTaken = !isRefusal(error) && (await findMessage(ports, threadId, messageId)) !== null;
    if (!isTaken && !isConfirmed(get(), threadId, messageId)) throw error;
  }
}

/** After any other error the gateway may have done what was asked, and only the answer got lost. */
export function isRefusal(error: unknown): boolean {
  return error instanceof HttpError && error.code !== null;
}

/** The thread's feed has told of the message. */
function isConfirmed({ messagesByThread, serverQueueByThread }: VornState, threadId: string, id: string): boolean {
  const isInLog = (messagesByThread.get(threadId)?.get(id)?.seq ?? null) !== null;
  return isInLog || (serverQueueByThread.get(threadId)?.some((row) => row.id === id) ?? false);
}
