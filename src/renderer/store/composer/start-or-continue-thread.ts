import { selectSendModelId } from '@vorn/client-core/sending/model-choice';
import type { ReasoningWishes } from '@vorn/client-core/sending/reasoning';
import type { VornState, VornStore } from '@vorn/client-core/store/vorn-store';
import { reasoningKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { withoutFailedThread, withStartedThread } from '../navigation/started-thread';
import { vornStore } from '../session/running-session';
import { isSameUser } from '../sign-in/same-user';
import type { ComposerFile } from './composer-file';
import { selectComposerModelId } from './composer-model-slice';
import { composerPayload } from './composer-payload';

/** Hands what the user wrote to the session's store, with the model that was chosen in the composer. */
export interface ComposerSends {
  /** Starts a thread, which the user follows. On failure, returns false, and the user is back where they were. */
  createThread(
    prompt: string,
    composerSlotKey: string,
    workspaceId?: string,
    context?: {
      files?: readonly ComposerFile[];
      ids?: { threadId: string; clientEventId: string };
      threadIds?: readonly string[];
      todoIds?: readonly string[];
      /** Whether the user stays where they are instead of following the new thread. */
      isInBackground?: boolean;
      /** The window's state when the user sent this, with their tab. */
      before?: AppState;
    },
  ): Promise<boolean>;
  /** Returns false when the message was not sent. */
  continueThread(
    threadId: string,
    prompt: string,
    composerSlotKey: string,
    options: { clientEventId: string; files: readonly ComposerFile[]; queued: boolean },
  ): Promise<boolean>;
}

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => ({
  async createThread(prompt, slotKey, workspaceId, context = {}) {
    const { files = [], before = get(), threadIds, todoIds, isInBackground } = context;
    const { ids = { threadId: crypto.randomUUID(), clientEventId: crypto.randomUUID() } } = context;
    const { threadId } = ids;
    const { getState: domain }: VornStore = vornStore();
    const modelId = selectComposerModelId({ app: get(), domain: domain() }, slotKey, null);
    const creation = domain().createThread({
      ids,
      prompt,
      modelId,
      staged: stagedReasoning(get(), slotKey, modelId),
      workspaceId,
      projectId: before.selectedProject?.id ?? null,
      extraThreadIds: threadIds,
      extraTodoIds: todoIds,
      ...composerPayload(files),
    });
    const started = { threadId, workspaceId: workspaceId ?? null };
    if (!isInBackground) set((state) => withStartedThread(state, started, before));

    const isStarted = await creation;
    if (!isStarted && isSameUser(get(), before)) set((state) => withoutFailedThread(state, started, before));
    if (threadId !== get().currentThreadId) domain().closeThread(threadId);
    return isStarted;
  },

  async continueThread(threadId, prompt, slotKey, { files, ...options }) {
    const domain: VornState = vornStore().getState();
    const modelPick = get().pendingModelId(slotKey);
    const staged = stagedReasoning(get(), slotKey, selectSendModelId(domain, threadId, modelPick));
    const draft = { prompt, modelPick, staged, ...options, ...composerPayload(files) };
    const isSent = await domain.continueThread(threadId, draft);
    // The session follows each thread that gets a message. The user may have left this one meanwhile.
    if (threadId !== get().currentThreadId) domain.closeThread(threadId);
    return isSent;
  },
});

/** Returns the reasoning settings that were chosen in this composer. The others are absent. */
function stagedReasoning(app: AppState, slotKey: string, modelId: string | null): ReasoningWishes {
  const key = reasoningKey(slotKey, modelId);
  return {
    enableThinking: app.enableThinkingBySlot[key],
    reasoningEffort: app.reasoningEffortBySlot[key],
    reasoningPro: app.reasoningProBySlot[key],
  };
}
