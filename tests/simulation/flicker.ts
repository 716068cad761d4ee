import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { VornState } from '@vorn/client-core/store/vorn-state';
import type { VornStore } from '@vorn/client-core/store/vorn-store';

type Complain = (what: string) => void;

/** Complains of a prompt that was gone and is on show again, unless its answer could not be handed over. */
export function watchPrompts({ subscribe, events }: VornStore, complain: Complain) {
  const gone = new Set<string>();
  const back = new Set<string>();
  subscribe(({ pendingPromptsByThread: shown }, { pendingPromptsByThread: shownBefore }) => {
    if (shown === shownBefore) return;
    for (const [threadId, { promptId }] of shownBefore) {
      if (shown.get(threadId)?.promptId !== promptId) gone.add(promptId);
    }
    for (const [threadId, { promptId }] of shown) {
      if (!gone.delete(promptId)) continue;
      back.add(threadId);
      queueMicrotask(() => {
        if (back.delete(threadId)) complain(`Prompt ${promptId}, which was gone, shows again.`);
      });
    }
  });
  events.on('promptRestored', ({ threadId }) => back.delete(threadId));
}

/** Complains of a message that its sender no longer sees, although sending it has not failed. */
export function watchMessages({ subscribe, getState, events }: VornStore, complain: Complain) {
  let hasFailed = false;
  events.on('sendFailed', () => {
    hasFailed = true;
  });
  subscribe(({ messagesByThread }, before) => {
    if (messagesByThread === before.messagesByThread) return;
    for (const [threadId, rows] of before.messagesByThread) {
      const rowsNow = messagesByThread.get(threadId);
      if (!rowsNow || rowsNow === rows) continue;
      for (const { id, kind, seq } of rows.values()) {
        if (kind.type !== 'user' || seq !== null || rowsNow.has(id)) continue;
        hasFailed = false;
        queueMicrotask(() => {
          if (!hasFailed && !isOnShow(getState(), threadId, id)) complain(`Message ${id} vanishes on its way.`);
        });
      }
    }
  });
}

function isOnShow(state: VornState, threadId: string, messageId: string) {
  const isInTranscript = state.messagesByThread.get(threadId)?.has(messageId);
  return isInTranscript || selectQueuedMessages(state, threadId).some(({ id }) => id === messageId);
}
