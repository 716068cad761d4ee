/*
 * Checks which maker an id leads to.
 */
import { expect, test } from 'vitest';
import { brandForModelId } from './model-brands';

// A prefix counts only at the start, and `constructor` must not match an inherited property.
test.each([
  ['Claude-Steady', 'anthropic'],
  ['qwen3-max', 'qwen'],
  ['x-ai/grok', 'xai'],
  ['meta-llama/small', 'meta'],
  ['tamsel-swift', 'tamsel'],
  ['hub/gpt-small', 'unknown'],
  ['constructor', 'unknown'],
])('%s is made by %s', (modelId, brand) => {
  expect(brandForModelId(modelId)).toBe(brand);
});
