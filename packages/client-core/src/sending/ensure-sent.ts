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
    const isFound = mayHaveArrived(error) && (await findMessage(ports, threadId, messageId)) !== null;
    const isTold = isInLog(get(), threadId, messageId) || isInQueue(get(), threadId, messageId);
    if (!isFound && !isTold) throw error;
  }
}

/** Whether the gateway may have done what was asked: not if it refused to, nor if the request never left. */
export function mayHaveArrived(error: unknown): boolean {
  const isRefusal = error instanceof HttpError && error.status < 500;
  return !isRefusal && !isAbortError(error);
}

/** Such a message has left the queue for good, whatever a late answer says. */
export function isInLog({ messagesByThread }: VornState, threadId: string, messageId: string): boolean {
  const message = messagesByThread.get(threadId)?.get(messageId);
  return message !== undefined && message.seq !== null;
}

function isInQueue({ serverQueueByThread }: VornState, threadId: string, messageId: string): boolean {
  return serverQueueByThread.get(threadId)?.some(({ id }) => id === messageId) ?? false;
}
