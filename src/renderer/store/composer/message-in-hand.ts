import { useStore } from '../app-store';
import { hasInHand } from './queue-editor-slice';

/**
 * Runs `begin` unless another window of this machine has the queued message in hand; with a signal, it waits until none
 * has. Others are then kept from the message until it has left this window's hands. The browser sees to it when a
 * window closes or crashes. Returns whether `begin` ran.
 */
export function takeInHand(
  threadId: string,
  messageId: string,
  begin: () => unknown,
  signal?: AbortSignal,
): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const options = signal ? { signal } : { ifAvailable: true };
    const held = navigator.locks.request(`queued message ${messageId}`, options, async (lock) => {
      if (lock) await begin();
      resolve(lock !== null);
      if (lock) await untilOutOfHand(threadId, messageId);
    });
    held.catch((error) => (signal?.aborted ? resolve(false) : reject(error)));
  });
}

function untilOutOfHand(threadId: string, messageId: string): Promise<void> {
  return new Promise((resolve) => {
    const check = () => {
      if (hasInHand(useStore.getState(), threadId, messageId)) return;
      stop();
      resolve();
    };
    const stop = useStore.subscribe(check);
    check();
  });
}
