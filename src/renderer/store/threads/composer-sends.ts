/*
 * Sends what is in a composer, either as a new thread or as the next message of an existing one,
 * and gives it back if the send fails. Both paths read the draft, empty the composer at once and
 * then wait for the session's own action. On failure they look up which composer is at hand now,
 * since the user may have moved on. The map of failed threads links the two paths: a message to a
 * thread that never started goes back to the composer the thread came from.
 */
import { planLocksAuto } from '@vorn/client-core/account/user-settings-slice';
import { selectSendModelId } from '@vorn/client-core/sending/model-choice';
import type { ReasoningWishes } from '@vorn/client-core/sending/reasoning';
import { selectThreadModelId } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey, reasoningKey, scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { effectiveComposerModel } from '../composer/composer-model';
import { composerPayload } from '../composer/composer-payload';
import { clearComposerSlot } from '../composer/composer-slice';
import { vornStore } from '../session/running-session';
import { composerAtHand, leaveFailedThread, returnToComposer, type Written } from './failed-sends';
import type { ComposerSends } from './threads-slice';

export const createComposerSends: AppSlice<ComposerSends> = (set, get) => {
  /** The threads that could not be started, and the composer that each came from. */
  const failedThreads = new Map<string, string>();

  /** Nobody finds what another user wrote, should they have signed in since. */
  const isSameUser = ({ sidebarScopeKey }: AppState) => sidebarScopeKey === get().sidebarScopeKey;

  // `key` is the composer that receives the text and files, which need not be the one they were
  // sent from.
  const giveBack = (key: string, written: Written) => set((state) => returnToComposer(state, key, written));

  /** What the user has written to a thread since they started it. */
  function takeWritten(threadId: string): Written {
    const key = makeComposerKey('thread', null, threadId);
    const written = { text: get().inputDraft(key), files: get().attachedFiles(key) };
    // The thread's own composer is emptied once its content is read, so the text does not stay
    // behind in a composer that is about to lose its thread.
    get().setInputDraft(key, '');
    clearComposerSlot(set, key);
    return written;
  }

  return {
    async createThread(prompt, slotKey, workspaceId, { threadIds, todoIds } = {}) {
      // The state at the moment of sending. It also tells later whether the same user is still
      // signed in.
      const before = get();
      const { events, getState } = vornStore();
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
      // Files, model pick and reasoning must be read before this, because the draft needs them and
      // a failed send gives files and pick back.
      clearComposerSlot(set, slotKey);

      let threadId = '';
      const stopListening = events.on('threadCreated', (created) => {
        threadId = created.threadId;
      });
      const creation = getState().createThread(draft);
      // The listener is gone before the creation is awaited, so it hears just the events sent
      // while the call itself runs. That keeps the id of a thread started during the wait out of
      // `threadId`.
      stopListening();
      if (await creation) return true;

      // Recorded before the check of the user, so that the filter below and a later
      // `continueThread` know this thread as failed.
      failedThreads.set(threadId, slotKey);
      if (!isSameUser(before)) return false;
      set((state) => leaveFailedThread(state, before, threadId, (id) => failedThreads.has(id)));
      const key = composerAtHand(get(), slotKey);
      giveBack(key, takeWritten(threadId));
      giveBack(key, { text: prompt, files });
      // The old pick returns only if the composer has none by now; a model chosen during the wait
      // wins.
      if (modelPick && get().pendingModelId(key) === undefined) get().setPendingModelId(key, modelPick);
      return false;
    },

    async continueThread(threadId, prompt, slotKey, clientEventId, queued) {
      const before = get();
      const domain = vornStore().getState();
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
      if (await domain.continueThread(threadId, draft)) return true;

      // A thread that never came to be has no composer any more.
      const key = composerAtHand(get(), failedThreads.get(threadId) ?? slotKey);
      // If another user has signed in meanwhile, the text is not given back, but the send still
      // counts as failed.
      if (isSameUser(before)) giveBack(key, { text: prompt, files });
      return false;
    },
  };
};

/**
 * The set at the end holds the ids of pinnable models only: of one that is pinnable and one that
 * is not, just the first gets in.
 */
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
  // Choices are stored per composer and model, so what was set for one model is not sent along
  // with another.
  const key = reasoningKey(slotKey, modelId);
  return {
    enableThinking: app.enableThinkingBySlot[key],
    reasoningEffort: app.reasoningEffortBySlot[key],
    reasoningPro: app.reasoningProBySlot[key],
  };
}
