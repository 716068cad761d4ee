import { selectSendModelId } from '@vorn/client-core/sending/model-choice';
import type { ReasoningWishes } from '@vorn/client-core/sending/reasoning';
import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';
import { makeComposerKey, reasoningKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { withoutKey } from '../collections';
import { withStartedThread } from '../navigation/started-thread';
import { currentRuntime, vornStore } from '../session/running-session';
import { isSameUser } from '../sign-in/same-user';
import { selectComposerModelId } from './composer-model-slice';
import { composerPayload } from './composer-payload';
import { leaveFailedThread, type SentMessage, withFailedMessages } from './failed-sends';
import { composerAtHand, composerWith, writtenIn } from './written';

/** Sends what the user wrote through the session's store. A message from a composer has already left it. */
export interface ComposerSends {
  /**
   * Starts a thread. Returns false on failure: text, attachments and model are then back in the composer. A `message`
   * that is only a string doesn't come from the composer, and doesn't go back there.
   */
  createThread(
    message: SentMessage | string,
    composerSlotKey: string,
    workspaceId?: string,
    context?: {
      threadIds?: readonly string[];
      todoIds?: readonly string[];
      /** Whether the user stays where they are instead of following the new thread. */
      isInBackground?: boolean;
    },
  ): Promise<boolean>;
  /** Returns false when the message was not sent. Text, attachments and model are then back in the composer. */
  continueThread(
    threadId: string,
    message: SentMessage,
    composerSlotKey: string,
    options?: { clientEventId?: string; queued?: boolean },
  ): Promise<boolean>;
}

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => {
  /** The composer of each thread that could not be started. */
  const failedThreads = new Map<string, string>();

  /** Returns the ids with which the same message was to start a thread before: that may still arrive. */
  const earlierIdsOf = (message: SentMessage | null) => {
    const { newThreadId: threadId, clientEventId } = message ?? {};
    if (threadId && clientEventId && !vornStore().getState().isThreadGone(threadId)) return { threadId, clientEventId };
  };

  /** The session follows each thread that gets a message. Ends that if the user has left the thread meanwhile. */
  const closeUnlessInView = (domain: VornState, threadId: string) => {
    if (threadId !== get().currentThreadId) domain.closeThread(threadId);
  };

  /** Clears the model that was chosen for the message that has left. One that was chosen since is for the next message. */
  const takeModelPick = (slotKey: string, { pendingModelIdBySlot: { [slotKey]: pick } }: AppState) => {
    if (get().pendingModelId(slotKey) !== pick) return;
    set(({ pendingModelIdBySlot }) => ({ pendingModelIdBySlot: withoutKey(pendingModelIdBySlot, slotKey) }));
  };
  const putBackModelPick = (slotKey: string, pick: string | null | undefined) => {
    if (pick !== undefined && get().pendingModelId(slotKey) === undefined) get().setPendingModelId(slotKey, pick);
  };

  /** Ends the edit of a queued message that could not be sent. Returns the message as the user has edited it. */
  const takeEdited = (threadId: string, messageId: string) => {
    const { editingQueuedId, endQueuedEdit, settleQueuedEdit } = get();
    if (editingQueuedId(threadId) === messageId) endQueuedEdit(threadId, true);
    const edit = get().leavingEdits[messageId];
    if (edit) settleQueuedEdit(edit, true);
    return edit?.written;
  };

  return {
    async createThread(message, slotKey, workspaceId, { threadIds, todoIds, isInBackground } = {}) {
      const written = typeof message === 'string' ? null : message;
      const before = written?.before ?? get();
      const { events, getState }: VornStore = vornStore();
      const modelPick = before.pendingModelIdBySlot[slotKey];
      const modelId = selectComposerModelId({ app: before, domain: getState() }, slotKey, null);
      const draft = {
        ids: earlierIdsOf(written),
        prompt: written?.text ?? String(message),
        modelId,
        staged: stagedReasoning(before, slotKey, modelId),
        workspaceId,
        projectId: before.selectedProject?.id ?? null,
        extraThreadIds: threadIds,
        extraTodoIds: todoIds,
        ...composerPayload(written?.files ?? []),
      };

      const { currentThreadId: threadBefore } = get();
      let [threadId, clientEventId] = ['', ''];
      const stopListening = events.on('threadCreated', (created) => {
        ({ threadId, clientEventId } = created);
        failedThreads.delete(threadId);
        if (!isInBackground) set((state) => withStartedThread(state, created, before));
      });
      const creation = getState().createThread(draft);
      stopListening();
      // The new thread may have replaced the earlier one in the tab.
      if (threadBefore && threadBefore !== get().currentThreadId) getState().closeThread(threadBefore);
      if (written) takeModelPick(slotKey, before);
      const threadKey = makeComposerKey('thread', null, threadId);
      if (written) set(({ startedFromSlot }) => ({ startedFromSlot: { ...startedFromSlot, [slotKey]: threadKey } }));
      const hasFollowed = get().appView === null && get().currentThreadId === threadId;
      if (written && hasFollowed) set((state) => withWrittenMoved(state, slotKey, threadKey));
      if (await creation) {
        closeUnlessInView(getState(), threadId);
        return true;
      }

      failedThreads.set(threadId, slotKey);
      getState().closeThread(threadId);
      if (!isSameUser(get(), before)) return false;
      set(({ startedFromSlot }) => ({ startedFromSlot: withoutKey(startedFromSlot, slotKey) }));
      const failed = { id: threadId, workspaceId, before };
      set((state) => leaveFailedThread(state, failed, (id) => failedThreads.has(id)));
      const { currentThreadId } = get();
      if (currentThreadId) void currentRuntime()?.store.getState().openThread(currentThreadId);
      const key = composerAtHand(get(), slotKey);
      const messages = written ? [{ ...written, clientEventId, newThreadId: threadId }] : [];
      // If a queued message of the new thread is being edited, its own failure brings it back, like the other queued
      // ones.
      const isEditing = get().editingQueuedId(threadId) !== null;
      set((state) => withFailedMessages(state, key, messages, ...(isEditing ? [] : [writtenIn(state, threadKey)])));
      if (!isEditing) set((state) => composerWith(state, threadKey, []));
      if (written) putBackModelPick(key, modelPick);
      return false;
    },

    async continueThread(threadId, message, slotKey, { clientEventId = crypto.randomUUID(), queued } = {}) {
      const { text: prompt, files, order, before } = message;
      const domain: VornState = vornStore().getState();
      const modelPick = before.pendingModelIdBySlot[slotKey];
      const draft = {
        prompt,
        modelPick,
        staged: stagedReasoning(before, slotKey, selectSendModelId(domain, threadId, modelPick)),
        clientEventId,
        queued,
        ...composerPayload(files),
      };
      const sending = domain.continueThread(threadId, draft);
      takeModelPick(slotKey, before);
      if (await sending) {
        closeUnlessInView(domain, threadId);
        return true;
      }

      if (!isSameUser(get(), before)) return false;
      const key = composerAtHand(get(), failedThreads.get(threadId) ?? slotKey);
      const edited = takeEdited(threadId, clientEventId);
      const failed = edited
        ? { text: edited.text, files: [...files, ...edited.files], order }
        : { text: prompt, files, order, clientEventId };
      set((state) => withFailedMessages(state, key, [failed]));
      putBackModelPick(key, modelPick);
      return false;
    },
  };
};

/**
 * Moves what was written while the message was being checked to the new thread's composer, unless other messages have
 * come back to the old one.
 */
function withWrittenMoved(state: AppState, from: string, to: string): Partial<AppState> {
  const since = writtenIn(state, from);
  if (state.failedMessagesBySlot[from]?.length || (!since.text && since.files.length === 0)) return {};
  return composerWith({ ...state, ...composerWith(state, from, []) }, to, [since]);
}

/** Returns the reasoning settings that were chosen in this composer. The others are absent. */
function stagedReasoning(app: AppState, slotKey: string, modelId: string | null): ReasoningWishes {
  const key = reasoningKey(slotKey, modelId);
  return {
    enableThinking: app.enableThinkingBySlot[key],
    reasoningEffort: app.reasoningEffortBySlot[key],
    reasoningPro: app.reasoningProBySlot[key],
  };
}
