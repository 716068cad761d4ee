import type { ModelOption, SubagentSelection } from '@vorn/gateway-api/models';

/** How subagents reason with a model. Only what the user has chosen is set. */
export interface StagedReasoning {
  thinking?: boolean;
  effort?: string;
  pro?: boolean;
}

/** Returns the saved reasoning of a model; nothing if subagents run on another one. */
export const savedReasoning = (saved: SubagentSelection | null, modelId: string | null): StagedReasoning =>
  saved?.modelId === modelId
    ? { thinking: saved.enableThinking, effort: saved.reasoningEffort, pro: saved.reasoningPro }
    : {};

/** Makes the selection for a model, without anything that the model doesn't support. */
export function buildSubagentSelection(model: ModelOption, staged: StagedReasoning): SubagentSelection {
  const enableThinking = model.supportsReasoning && (!model.hasThinkingToggle || staged.thinking === true);
  const effort = enableThinking ? (staged.effort ?? model.defaultReasoningEffort) : undefined;
  return {
    modelId: model.modelId,
    enableThinking,
    reasoningEffort: effort !== undefined && model.reasoningEfforts.includes(effort) ? effort : undefined,
    reasoningPro: enableThinking && model.supportsReasoningPro && staged.pro === true,
  };
}
