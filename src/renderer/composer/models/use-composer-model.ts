import { selectThreadReasoningByModel } from '@vorn/client-core/threads/thread-selectors';
import { scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import { useStore } from '../../store/app-store';
import { selectComposerModelId } from '../../store/composer/composer-model-slice';
import { useSessionStore, useVornStore } from '../../store/session/session-scope';
import { useStoreView } from '../../store/store-view';
import type { ReasoningAccessors } from './model-selector';

interface ComposerModel {
  /** Null: the service chooses. */
  selectedModelId: string | null;
  setSelectedModel(modelId: string | null): void;
  reasoning: ReasoningAccessors;
}

/** Returns the model that a composer's next message goes to, and how it reasons. */
export function useComposerModel(slot: string, threadId: string | null): ComposerModel {
  const selectedModelId = useStoreView((view) => selectComposerModelId(view, slot, threadId));
  const domain = useSessionStore();
  // The accessors below read these, and must be called again when they change.
  useStore((state) => state.enableThinkingBySlot);
  useStore((state) => state.reasoningEffortBySlot);
  useStore((state) => state.reasoningProBySlot);
  useVornStore((state) => selectThreadReasoningByModel(state, threadId));

  const app = useStore.getState();
  return {
    selectedModelId,
    setSelectedModel(modelId) {
      const isForNewThread = scopeFromComposerKey(slot) === 'newThread';
      if (isForNewThread) void domain.getState().setDefaultModel(modelId);
      // A message that came back may have brought its own model, which takes precedence over the default.
      if (!isForNewThread || app.pendingModelId(slot) !== undefined) app.setPendingModelId(slot, modelId);
    },
    reasoning: {
      thinkingFor: (modelId) => app.enableThinking(slot, modelId),
      setThinkingFor: (modelId, on) => app.setEnableThinking(slot, modelId, on),
      effortFor: (modelId) => app.reasoningEffort(slot, modelId),
      setEffortFor: (modelId, effort) => app.setReasoningEffort(slot, modelId, effort),
      proFor: (modelId) => app.reasoningPro(slot, modelId),
      setProFor: (modelId, pro) => app.setReasoningPro(slot, modelId, pro),
    },
  };
}
