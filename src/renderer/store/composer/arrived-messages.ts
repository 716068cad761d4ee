/*
 * Compares the messages that wait in composers, failed or held, with the gateway's state, and
 * removes those that have reached it after all. A message that was to start a thread is judged by
 * that thread, any other by its client event id. Each removal is written to the store before the
 * message's files are released.
 */
import { isWithGateway } from '@vorn/client-core/sending/find-message';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from '../app-state';
import { releaseFiles } from './attached-files';
import { type FailedMessage, withoutFailedMessage } from './failed-sends';

/** Takes messages out of their composers that had come back, and of which the gateway shows by now that it has them. */
export function takeOutArrived(domain: VornState, { getState, setState }: StoreApi<AppState>) {
  const { failedMessagesBySlot, heldMessagesBySlot } = getState();
  const hasArrived = (slot: string, { clientEventId, newThreadId }: FailedMessage) => {
    // The thread's mere presence is not enough: without a `lastTransitionAt` the message stays in
    // its composer. The event id is not consulted for such a message.
    if (newThreadId) return Boolean(findThreadById(domain, newThreadId)?.lastTransitionAt);
    const threadId = threadIdFromComposerKey(slot);
    // Without a thread in the key or an event id there is no proof of arrival, so the message is
    // kept.
    return threadId !== null && clientEventId !== undefined && isWithGateway(domain, threadId, clientEventId);
  };
  for (const bySlot of [failedMessagesBySlot, heldMessagesBySlot]) {
    for (const [slot, messages] of Object.entries(bySlot)) {
      for (const message of messages) {
        // Reads the state afresh, because earlier rounds may have changed it since the loops'
        // snapshot was taken. Building on the snapshot would bring back messages that were just
        // removed.
        const without = hasArrived(slot, message) && withoutFailedMessage(getState(), slot, message);
        if (!without) continue;
        setState(without);
        // Comes last, as it revokes the previews, which a composer could still be showing before
        // the state has changed.
        releaseFiles(message.files);
      }
    }
  }
}
