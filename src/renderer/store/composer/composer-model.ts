import type { ComposerScope } from '@vorn/gateway-api/composer-key';

/** The model that a composer's message goes to; null leaves the choice to the service. */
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
