import { useStore } from '../app-store';
import { hasInHand } from './queue-editor-slice';

/**
 * Runs `begin` unless another window of this machine is editing the queued message. With a signal, waits until none is.
 * Other windows can't edit the message until this one has finished, closes or crashes. Returns whether `begin` ran.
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
