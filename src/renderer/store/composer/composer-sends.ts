import { selectSendModelId } from '@vorn/client-core/sending/model-choice';
import type { ReasoningWishes } from '@vorn/client-core/sending/reasoning';
import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';
import { makeComposerKey, reasoningKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { withoutKey } from '../collections';
import { currentRuntime, vornStore } from '../session/running-session';
import { withStartedThread } from '../threads/thread-news';
import type { ComposerSends } from '../threads/threads-slice';
import { selectComposerModelId } from './composer-model';
import { composerPayload } from './composer-payload';
import { composerAtHand, composerWith, leaveFailedThread, withFailedMessages, writtenIn } from './failed-sends';

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => {
  /** The threads that could not be started, and the composer that each came from. */
  const failedThreads = new Map<string, string>();

  /** Nobody finds what another user wrote, should they have signed in since. */
  const isSameUser = ({ sidebarScopeKey }: AppState) => sidebarScopeKey === get().sidebarScopeKey;

  /** The session follows a thread once it has got a message. The user may have gone on by then. */
  const closeUnlessInView = (domain: VornState, threadId: string) => {
    if (threadId !== get().currentThreadId) domain.closeThread(threadId);
  };

  /** The model was chosen for the message that leaves. One that was chosen since is for the next. */
  const takeModelPick = (slotKey: string, { pendingModelIdBySlot: { [slotKey]: pick } }: AppState) => {
    if (get().pendingModelId(slotKey) !== pick) return;
    set(({ pendingModelIdBySlot }) => ({ pendingModelIdBySlot: withoutKey(pendingModelIdBySlot, slotKey) }));
  };
  const putBackModelPick = (slotKey: string, pick: string | null | undefined) => {
    if (pick !== undefined && get().pendingModelId(slotKey) === undefined) get().setPendingModelId(slotKey, pick);
  };

  /** What the user has made of a queued message that never came to be queued. */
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
        prompt: written?.text ?? String(message),
        modelId,
        staged: stagedReasoning(before, slotKey, modelId),
        workspaceId,
        projectId: before.selectedProject?.id ?? null,
        extraThreadIds: threadIds,
        extraTodoIds: todoIds,
        ...composerPayload(written?.files ?? []),
      };

      let threadId = '';
      const { currentThreadId: threadBefore } = get();
      const stopListening = events.on('threadCreated', (created) => {
        threadId = created.threadId;
        if (!isInBackground) set((state) => withStartedThread(state, created, before));
      });
      const creation = getState().createThread(draft);
      stopListening();
      // The new thread may have taken its place in the tab.
      if (threadBefore && threadBefore !== get().currentThreadId) getState().closeThread(threadBefore);
      if (written) takeModelPick(slotKey, before);
      const threadKey = makeComposerKey('thread', null, threadId);
      const hasFollowed = get().appView === null && get().currentThreadId === threadId;
      if (written && hasFollowed) set((state) => withWrittenMoved(state, slotKey, threadKey));
      if (await creation) {
        closeUnlessInView(getState(), threadId);
        return true;
      }

      failedThreads.set(threadId, slotKey);
      getState().closeThread(threadId);
      if (!isSameUser(before)) return false;
      const failed = { id: threadId, workspaceId, before };
      set((state) => leaveFailedThread(state, failed, (id) => failedThreads.has(id)));
      const { currentThreadId } = get();
      if (currentThreadId) void currentRuntime()?.store.getState().openThread(currentThreadId);
      const key = composerAtHand(get(), slotKey);
      const messages = written ? [written] : [];
      // A queued message that is being edited there comes back in its place, as those beside it do.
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

      if (!isSameUser(before)) return false;
      const key = composerAtHand(get(), failedThreads.get(threadId) ?? slotKey);
      const edited = takeEdited(threadId, clientEventId);
      const failed = { text: edited?.text ?? prompt, files: [...files, ...(edited?.files ?? [])], order };
      set((state) => withFailedMessages(state, key, [failed]));
      putBackModelPick(key, modelPick);
      return false;
    },
  };
};

/** What was written while the message was being looked at goes along with the user. What had come back before stays. */
function withWrittenMoved(state: AppState, from: string, to: string): Partial<AppState> {
  const since = writtenIn(state, from);
  if (state.failedMessagesBySlot[from]?.length || (!since.text && since.files.length === 0)) return {};
  return composerWith({ ...state, ...composerWith(state, from, []) }, to, [since]);
}

/** What was chosen in this composer; what is absent was not. */
function stagedReasoning(app: AppState, slotKey: string, modelId: string | null): ReasoningWishes {
  const key = reasoningKey(slotKey, modelId);
  return {
    enableThinking: app.enableThinkingBySlot[key],
    reasoningEffort: app.reasoningEffortBySlot[key],
    reasoningPro: app.reasoningProBySlot[key],
  };
}
