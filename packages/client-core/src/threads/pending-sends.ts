import { isSendCarriedBy } from './settled-changes';
import { findInList } from './thread-list';
import { createThreadSendOverlay, type PendingThreadSend, type ThreadSendPatch } from './thread-overlays';
import type { ThreadsPart } from './threads-runtime';
import type { PendingSends } from './threads-slice';

export const createPendingSends: ThreadsPart<PendingSends> =
  ({ uuid }) =>
  (set, get) => ({
    pendingThreadSends: [],
    sendOverlay: createThreadSendOverlay(),

    issueThreadSend(threadId, patch) {
      const id = uuid();
      set(({ sendOverlay, pendingThreadSends }) => ({
        pendingThreadSends: sendOverlay.issue(
          pendingThreadSends.map((send) => (send.key === threadId ? withoutPins(send, patch.pins) : send)),
          { id, key: threadId, patch },
        ),
      }));
      return id;
    },

    ackThreadSend(sendId) {
      if (!get().pendingThreadSends.some(({ id }) => id === sendId)) return;
      set(({ threads, sendOverlay, pendingThreadSends }) => ({
        pendingThreadSends: sendOverlay.settleWhere(
          pendingThreadSends.map((send) =>
            send.id === sendId ? { ...send, patch: { ...send.patch, answered: true } } : send,
          ),
          (send) => send.id === sendId && isSendCarriedBy(findInList(threads, send.key), send),
        ),
      }));
    },

    settleThreadSend(sendId) {
      set(({ sendOverlay, pendingThreadSends }) => ({
        pendingThreadSends: sendOverlay.settle(pendingThreadSends, sendId),
      }));
    },
  });

/** Removes the choices that a newer send makes anew. */
function withoutPins(send: PendingThreadSend, newer: ThreadSendPatch['pins']): PendingThreadSend {
  const pins = Object.entries(send.patch.pins);
  const left = pins.filter(([field]) => !Object.hasOwn(newer, field));
  return left.length === pins.length ? send : { ...send, patch: { ...send.patch, pins: Object.fromEntries(left) } };
}
