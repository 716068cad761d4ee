import { isAbortError } from '@vorn/gateway-api/abort';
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
    const isTaken = mayHaveArrived(error) && (await findMessage(ports, threadId, messageId)) !== null;
    if (!isTaken && !isConfirmed(get(), threadId, messageId)) throw error;
  }
}

/** Whether the gateway may have done what was asked: not if it refused to, nor if the request never left. */
export function mayHaveArrived(error: unknown): boolean {
  const isRefusal = error instanceof HttpError && error.status < 500;
  return !isRefusal && !isAbortError(error);
}

/** The thread's feed has told of the message. */
function isConfirmed({ messagesByThread, serverQueueByThread }: VornState, threadId: string, id: string): boolean {
  const isInLog = (messagesByThread.get(threadId)?.get(id)?.seq ?? null) !== null;
  return isInLog || (serverQueueByThread.get(threadId)?.some((row) => row.id === id) ?? false);
}
