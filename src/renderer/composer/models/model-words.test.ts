import { ModelOptionSchema } from '@vorn/gateway-api/models';
import { expect, test } from 'vitest';
import { formatPricePerMillion } from './model-detail-content';
import { reasoningTag } from './model-selector';

test.each([
  [undefined, '—'],
  ['0.50', '$0.5/million tok'],
  ['15.000', '$15/million tok'],
  ['0.125', '$0.13/million tok'],
  ['1.005', '$1.01/million tok'],
  ['', '$0/million tok'],
  ['abc', '$abc/million tok'],
])('the price %j shows as %s', (price, text) => {
  expect(formatPricePerMillion(price)).toBe(text);
});

const reasons = { supports_reasoning: true };
const toggled = { ...reasons, has_thinking_toggle: true };
const efforts = { ...reasons, reasoning_efforts: ['low', 'xhigh', 'odd'] };

test.each([
  [{ reasoning_efforts: ['low'] }, true, 'low', undefined],
  [{ ...toggled, ...efforts, has_thinking_toggle: true }, false, 'low', undefined],
  [toggled, true, undefined, 'Thinking'],
  [efforts, true, 'xhigh', 'Extra High'],
  [efforts, true, 'odd', 'odd'],
  [efforts, true, undefined, undefined],
  [{ ...efforts, default_reasoning_effort: 'low' }, true, undefined, 'Low'],
  [{ ...efforts, default_reasoning_effort: 'low' }, true, 'none', undefined],
])('a model with %j, thinking %j and effort %j says %j', (fields, thinkingOn, effort, tag) => {
  const model = ModelOptionSchema.parse({
    model_id: 'm',
    name: 'M',
    tier: 'standard',
    supports_vision: false,
    ...fields,
  });
  expect(reasoningTag(model, thinkingOn, effort)).toBe(tag);
});
