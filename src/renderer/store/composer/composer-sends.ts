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
import { composerAtHand, composerWith, leaveFailedThread, type Written } from './failed-sends';

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => {
  /** The threads that could not be started, and the composer that each came from. */
  const failedThreads = new Map<string, string>();

  /** Nobody finds what another user wrote, should they have signed in since. */
  const isSameUser = ({ sidebarScopeKey }: AppState) => sidebarScopeKey === get().sidebarScopeKey;

  const written = (key: string): Written => ({ text: get().inputDraft(key), files: get().attachedFiles(key) });
  const write = (key: string, ...parts: Written[]) => set((state) => composerWith(state, key, parts));

  /** The session follows a thread once it has got a message. The user may have gone on by then. */
  const closeUnlessInView = (domain: VornState, threadId: string) => {
    if (threadId !== get().currentThreadId) domain.closeThread(threadId);
  };

  return {
    async createThread(prompt, slotKey, workspaceId, { threadIds, todoIds } = {}) {
      const before = get();
      const { events, getState }: VornStore = vornStore();
      const files = before.attachedFiles(slotKey);
      const modelPick = before.pendingModelId(slotKey);
      const modelId = modelForNewThread(before, slotKey);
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
      clearComposerSlot(set, slotKey);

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
      write(key, { text: prompt, files }, written(threadKey), written(key));
      write(threadKey);
      if (modelPick && get().pendingModelId(key) === undefined) get().setPendingModelId(key, modelPick);
      return false;
    },

    async continueThread(threadId, prompt, slotKey, clientEventId, queued) {
      const before = get();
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
      const message = { text: prompt, files };
      // Where a thread began that never came to be, its first message is back already.
      if (origin) write(key, written(key), message);
      else write(key, message, written(key));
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
