/*
 * Two watchers of a store, which compare its state before and after each change. A suspicion isn't
 * judged at once but in a microtask, so that an event or a change that follows in the same
 * synchronous step can still clear it.
 */
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';

type Complain = (what: string) => void;

/** Complains if a prompt shows again after its user has answered it, unless the answer could not be delivered. */
export function watchPrompts({ subscribe, events }: VornStore, complain: Complain) {
  // Keeps a prompt's id after the prompt has left the state, because the events name a thread and
  // not its prompt.
  const lastShown = new Map<string, string>();
  const answered = new Set<string>();
  const promptIn = (threadId: string) => lastShown.get(threadId) ?? '';
  events.on('promptAnswered', ({ threadId }) => answered.add(promptIn(threadId)));
  events.on('promptRestored', ({ threadId }) => answered.delete(promptIn(threadId)));
  subscribe(({ pendingPromptsByThread: prompts }, before) => {
    if (prompts === before.pendingPromptsByThread) return;
    for (const [threadId, { promptId }] of prompts) {
      lastShown.set(threadId, promptId);
      if (!answered.has(promptId)) continue;
      queueMicrotask(() => {
        // Here delete returns true just once, so one return of a prompt gives one complaint, and
        // none if promptRestored has come first.
        if (answered.delete(promptId)) complain(`Prompt ${promptId}, which was answered, shows again.`);
      });
    }
  });
}

/** Collects messages that have vanished from their sender's open thread, although sending them had not failed. */
export function watchMessages({ subscribe, getState, events }: VornStore): ReadonlySet<string> {
  const vanished = new Set<string>();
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
        // Reset here, so that an older failure doesn't excuse this message. Only a sendFailed
        // between now and the microtask does.
        hasFailed = false;
        queueMicrotask(() => {
          if (!hasFailed && isMissing(getState(), threadId, id)) vanished.add(id);
        });
      }
    }
  });
  // The set goes on filling after it is returned.
  return vanished;
}

function isMissing(state: VornState, threadId: string, messageId: string) {
  const isFollowed = state.threadFeedConnected.has(threadId);
  const isInTranscript = state.messagesByThread.get(threadId)?.has(messageId);
  const isWaiting = selectQueuedMessages(state, threadId).some(({ id }) => id === messageId);
  return isFollowed && !isInTranscript && !isWaiting;
}
