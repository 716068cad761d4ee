import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { useStore } from '../app-store';
import { storeView } from '../store-view';
import { selectUIThreadStateFor } from '../threads/ui-thread-state';

/** Sends a message to the thread. It joins the queue while the agent works, or while others wait there. */
export function sendOrQueue(threadId: string, prompt: string, slot: string): Promise<boolean> {
  const view = storeView();
  const isBusy = selectUIThreadStateFor(threadId)(view).type !== 'stopped';
  const isQueued = isBusy || selectQueuedMessages(view.domain, threadId).length > 0;
  return useStore.getState().continueThread(threadId, prompt, slot, undefined, isQueued);
}
