import type { ModelOption } from '@vorn/gateway-api/models';
import type { VThread } from '@vorn/gateway-api/thread';
import type { ModelSelection } from '@vorn/gateway-api/threads';
import type { VornState } from '../store/vorn-store';
import { findThreadById } from '../threads/thread-selectors';
import { type Reasoning, thinkingSpec } from './reasoning';

/** The model picked in the composer: null leaves the choice to the service, undefined means that nothing was picked. */
export type ModelPick = string | null | undefined;

/** Whether the user's plan chooses the model by itself. */
export function planLocksAuto({ user, bypassQuota }: VornState) {
  return user?.plan === 'free' && !bypassQuota && !user.isInternal;
}

export function modelIsPinnable(state: VornState, modelId: string) {
  return !planLocksAuto(state) || state.availableModels.some((model) => model.modelId === modelId && model.pinnable);
}

/** The model that the thread's next message goes to; null leaves the choice to the service. */
export function selectSendModelId(state: VornState, threadId: string, pick: ModelPick): string | null {
  if (pick !== undefined) return pick;
  const thread = findThreadById(state, threadId);
  if (!thread?.modelId || thread.modelAuto) return null;
  return modelIsPinnable(state, thread.modelId) ? thread.modelId : null;
}

export function pickedModelPins(pick: ModelPick): Partial<Pick<VThread, 'modelAuto' | 'modelId'>> {
  if (pick === undefined) return {};
  return pick === null ? { modelAuto: true } : { modelAuto: false, modelId: pick };
}

/** Returns the choice in the form that the gateway gets. */
export function modelSelection(
  choice: ModelPick,
  model: ModelOption | undefined,
  reasoning: Reasoning,
): ModelSelection | undefined {
  if (choice === undefined) return undefined;
  return choice === null ? 'auto' : { id: choice, thinking: thinkingSpec(model, reasoning) };
}
