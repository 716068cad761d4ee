import { planLocksAuto } from '@vorn/client-core/account/user-settings-slice';
import { selectSendModelId } from '@vorn/client-core/sending/model-choice';
import type { ReasoningWishes } from '@vorn/client-core/sending/reasoning';
import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';
import { selectThreadModelId } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey, reasoningKey, scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { currentRuntime, vornStore } from '../session/running-session';
import type { ComposerSends } from '../threads/threads-slice';
import { effectiveComposerModel } from './composer-model';
import { composerPayload } from './composer-payload';
import { clearComposerSlot } from './composer-slice';
import { composerAtHand, composerWith, leaveFailedThread, withFailedMessages, writtenIn } from './failed-sends';

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => {
  /** The threads that could not be started, and the composer that each came from. */
  const failedThreads = new Map<string, string>();
  let sentMessages = 0;

  /** Nobody finds what another user wrote, should they have signed in since. */
  const isSameUser = ({ sidebarScopeKey }: AppState) => sidebarScopeKey === get().sidebarScopeKey;

  /** The session follows a thread once it has got a message. The user may have gone on by then. */
  const closeUnlessInView = (domain: VornState, threadId: string) => {
    if (threadId !== get().currentThreadId) domain.closeThread(threadId);
  };

  /** What the user has made of a queued message that never came to be queued. */
  const takeEdited = (threadId: string, slotKey: string, messageId: string) => {
    const { editingQueuedId, endQueuedEdit, inputDraft, setInputDraft, settleQueuedEdit } = get();
    if (editingQueuedId(threadId) === messageId) {
      endQueuedEdit(threadId, inputDraft(slotKey));
      setInputDraft(slotKey, '');
    }
    const edit = get().leavingEdits[messageId];
    if (edit) settleQueuedEdit(edit, true);
    return edit?.draft;
  };

  return {
    async createThread(prompt, slotKey, workspaceId, { threadIds, todoIds } = {}) {
      const before = get();
      const { events, getState }: VornStore = vornStore();
      // A to-do is still in the briefing, whatever becomes of the thread; what stands in the composer is not part of it.
      const isFromComposer = !todoIds;
      const files = isFromComposer ? before.attachedFiles(slotKey) : [];
      const modelPick = before.pendingModelId(slotKey);
      const modelId = modelForNewThread(before, slotKey);
      const order = ++sentMessages;
      const draft = {
        prompt,
        modelId,
        staged: stagedReasoning(before, slotKey, modelId),
        workspaceId,
        projectId: before.selectedProject?.id ?? null,
        extraThreadIds: threadIds,
        extraTodoIds: todoIds,
        ...composerPayload(files),
      };
      if (isFromComposer) clearComposerSlot(set, slotKey);

      let threadId = '';
      const stopListening = events.on('threadCreated', (created) => {
        threadId = created.threadId;
      });
      const creation = getState().createThread(draft);
      stopListening();
      // The new thread has taken its place in the tab.
      if (before.currentThreadId) getState().closeThread(before.currentThreadId);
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
      const threadKey = makeComposerKey('thread', null, threadId);
      const messages = isFromComposer ? [{ text: prompt, files, order }] : [];
      // A queued message that is being edited there comes back in its place, as those beside it do.
      const isEditing = get().editingQueuedId(threadId) !== null;
      set((state) => withFailedMessages(state, key, messages, ...(isEditing ? [] : [writtenIn(state, threadKey)])));
      if (!isEditing) set((state) => composerWith(state, threadKey, []));
      if (modelPick && get().pendingModelId(key) === undefined) get().setPendingModelId(key, modelPick);
      return false;
    },

    async continueThread(threadId, prompt, slotKey, clientEventId = crypto.randomUUID(), queued) {
      const before = get();
      const order = ++sentMessages;
      const domain: VornState = vornStore().getState();
      const files = before.attachedFiles(slotKey);
      const modelPick = before.pendingModelId(slotKey);
      const draft = {
        prompt,
        modelPick,
        staged: stagedReasoning(before, slotKey, selectSendModelId(domain, threadId, modelPick)),
        clientEventId,
        queued,
        ...composerPayload(files),
      };
      clearComposerSlot(set, slotKey);
      if (await domain.continueThread(threadId, draft)) {
        closeUnlessInView(domain, threadId);
        return true;
      }

      if (!isSameUser(before)) return false;
      const origin = failedThreads.get(threadId);
      const key = composerAtHand(get(), origin ?? slotKey);
      const text = takeEdited(threadId, slotKey, clientEventId) ?? prompt;
      set((state) => withFailedMessages(state, key, [{ text, files, order }]));
      return false;
    },
  };
};

function modelForNewThread(app: AppState, slotKey: string): string | null {
  const domain = vornStore().getState();
  return effectiveComposerModel(
    scopeFromComposerKey(slotKey),
    app.pendingModelId(slotKey),
    domain.defaultModelId,
    selectThreadModelId(domain, app.currentThreadId),
    planLocksAuto(domain),
    new Set(domain.availableModels.flatMap(({ modelId, pinnable }) => (pinnable ? [modelId] : []))),
  );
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
