import type { ModelOption, SubagentSelection } from '@vorn/gateway-api/models';

/** How subagents are to reason with a model, as far as the user has chosen. */
export interface StagedReasoning {
  thinking?: boolean;
  effort?: string;
  pro?: boolean;
}

/** What is saved for the model, if it is the one that subagents run on. */
export const savedReasoning = (saved: SubagentSelection | null, modelId: string | null): StagedReasoning =>
  saved?.modelId === modelId
    ? { thinking: saved.enableThinking, effort: saved.reasoningEffort, pro: saved.reasoningPro }
    : {};

/** Holds nothing that the model doesn't know. */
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
