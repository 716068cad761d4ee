import { planLocksAuto } from '@vorn/client-core/sending/model-choice';
import { selectThreadModelId } from '@vorn/client-core/threads/thread-selectors';
import { type ComposerScope, scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { StoreView } from '../store-view';

/** Returns the model that a composer's message goes to. Null leaves the choice to the service. */
export function effectiveComposerModel(
  scope: ComposerScope,
  pendingModelId: string | null | undefined,
  defaultModelId: string | null,
  currentThreadModelId: string | null,
  autoLocked: boolean,
  pinnableModelIds: ReadonlySet<string>,
): string | null {
  const kept = scope === 'thread' ? currentThreadModelId : defaultModelId;
  const modelId = pendingModelId === undefined ? kept : pendingModelId;
  return modelId !== null && autoLocked && !pinnableModelIds.has(modelId) ? null : modelId;
}

/** Like `effectiveComposerModel`, with everything that it needs from the two stores. `threadId` is the composer's thread. */
export function selectComposerModelId({ app, domain }: StoreView, slot: string, threadId: string | null) {
  return effectiveComposerModel(
    scopeFromComposerKey(slot),
    app.pendingModelIdBySlot[slot],
    domain.defaultModelId,
    selectThreadModelId(domain, threadId),
    planLocksAuto(domain),
    new Set(domain.availableModels.flatMap(({ modelId, pinnable }) => (pinnable ? [modelId] : []))),
  );
}
