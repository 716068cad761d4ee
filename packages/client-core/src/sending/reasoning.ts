import type { ModelOption } from '@vorn/gateway-api/models';
import type { ReasoningPin, VThread } from '@vorn/gateway-api/thread';

/** The reasoning effort when neither the user nor the model names one. */
export const DEFAULT_REASONING_EFFORT = 'medium';

/** What the user chose in a composer. Absent members were left as they are. */
export interface ReasoningWishes {
  enableThinking?: boolean;
  reasoningEffort?: string;
  reasoningPro?: boolean;
}

/** How a model is to reason about one message. */
export interface Reasoning {
  enabled: boolean;
  /** Absent when not enabled. */
  effort?: string;
  pro: boolean;
}

export function resolveReasoning(model: ModelOption | undefined, wishes: ReasoningWishes = {}): Reasoning {
  const isEnabled = model?.supportsReasoning && (!model.hasThinkingToggle || wishes.enableThinking);
  if (!isEnabled) return { enabled: false, pro: false };
  return {
    enabled: true,
    effort: wishes.reasoningEffort ?? model.defaultReasoningEffort ?? DEFAULT_REASONING_EFFORT,
    pro: model.supportsReasoningPro && wishes.reasoningPro === true,
  };
}

/** Returns the reasoning in the form that the gateway gets, without settings that the model doesn't have. */
export function thinkingSpec(model: ModelOption | undefined, { enabled, effort, pro }: Reasoning) {
  if (!model?.supportsReasoning) return undefined;
  if (!enabled) return { enabled };
  return {
    enabled,
    ...(effort !== undefined && model.reasoningEfforts.includes(effort) && { effort }),
    ...(model.supportsReasoningPro && { pro }),
  };
}

/** Returns the thread's reasoning choices by model, with this choice for the current model. */
export function optimisticReasoningByModel(
  thread: VThread | undefined,
  modelId: string | null,
  model: ModelOption | undefined,
  { enabled, effort, pro }: Reasoning,
): VThread['reasoningByModel'] {
  if (modelId === null || !model?.supportsReasoning) return undefined;
  return {
    ...thread?.reasoningByModel,
    [modelId]: { enableThinking: enabled, reasoningEffort: effort, reasoningPro: pro },
  };
}

/** Returns the members of the thread's record that show the reasoning. */
export function reasoningFields(
  thread: VThread | undefined,
  modelId: string | null,
  model: ModelOption | undefined,
  reasoning: Reasoning,
): Pick<VThread, 'enableThinking' | 'reasoningEffort'> & Partial<Pick<VThread, 'reasoningByModel'>> {
  const reasoningByModel = optimisticReasoningByModel(thread, modelId, model, reasoning);
  return {
    enableThinking: reasoning.enabled,
    reasoningEffort: reasoning.effort ?? null,
    ...(reasoningByModel && { reasoningByModel }),
  };
}

/** Returns the reasoning that the user last chose in the thread for the model. */
export function threadReasoningPin(thread: VThread | undefined, modelId: string | null): ReasoningPin | undefined {
  const pins = thread?.reasoningByModel ?? {};
  if (modelId !== null && Object.hasOwn(pins, modelId)) return pins[modelId];
  // Older threads know only the reasoning of the model that they are on.
  if (!thread || Object.keys(pins).length > 0 || modelId !== thread.modelId) return undefined;
  return {
    enableThinking: thread.enableThinking ?? false,
    reasoningEffort: thread.reasoningEffort ?? undefined,
    reasoningPro: false,
  };
}
