import type { ThreadCostEntry } from './costs-slice';

export const testCost = (more: Partial<ThreadCostEntry> = {}): ThreadCostEntry => ({
  threadId: 'parent',
  category: 'step',
  modelId: 'small',
  dollarCost: '0.25',
  inputTokens: 10,
  outputTokens: 5,
  cacheReadTokens: 2,
  cacheWriteTokens: 1,
  ...more,
});
