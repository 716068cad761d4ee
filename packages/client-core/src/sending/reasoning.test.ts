import { type ModelOption, ModelOptionSchema } from '@vorn/gateway-api/models';
import { type VThread, VThreadSchema } from '@vorn/gateway-api/thread';
import { expect, test } from 'vitest';
import { reasoningFields, resolveReasoning, thinkingSpec, threadReasoningPin } from './reasoning';

const model = (more: object): ModelOption =>
  ModelOptionSchema.parse({ model_id: 'm', name: 'M', tier: 'standard', supports_vision: false, ...more });

const reasons = { supports_reasoning: true, reasoning_efforts: ['low', 'high'], default_reasoning_effort: 'low' };

test.each([
  { model: undefined, wishes: { enableThinking: true }, told: undefined },
  { model: model({}), wishes: { enableThinking: true }, told: undefined },
  { model: model(reasons), wishes: {}, told: { enabled: true, effort: 'low' } },
  { model: model({ ...reasons, has_thinking_toggle: true }), wishes: {}, told: { enabled: false } },
  {
    model: model({ ...reasons, has_thinking_toggle: true, supports_reasoning_pro: true }),
    wishes: { enableThinking: true, reasoningEffort: 'high', reasoningPro: true },
    told: { enabled: true, effort: 'high', pro: true },
  },
  { model: model(reasons), wishes: { reasoningEffort: 'extreme', reasoningPro: true }, told: { enabled: true } },
  { model: model({ supports_reasoning: true }), wishes: {}, told: { enabled: true } },
])('asked for $wishes, the model is told $told', ({ model, wishes, told }) => {
  expect(thinkingSpec(model, resolveReasoning(model, wishes))).toEqual(told);
});

const thread = (more: object): VThread =>
  VThreadSchema.parse({
    id: '3f1c2b4a-0000-4000-8000-000000000001',
    prompt: '',
    updated_at: '2026-03-01T10:00:00.000Z',
    model_id: 'm',
    enable_thinking: true,
    reasoning_effort: 'high',
    ...more,
  });

test('a thread remembers the reasoning of each of its models, and an older one that of its own', () => {
  const older = thread({});
  expect(threadReasoningPin(older, 'm')).toEqual({
    enableThinking: true,
    reasoningEffort: 'high',
    reasoningPro: false,
  });
  expect(threadReasoningPin(older, 'n')).toBeUndefined();

  const newer = thread({ reasoning_by_model: { n: { enable_thinking: true, reasoning_pro: true } } });
  expect(threadReasoningPin(newer, 'n')).toMatchObject({ enableThinking: true, reasoningPro: true });
  expect(threadReasoningPin(newer, 'm')).toBeUndefined();
  expect(threadReasoningPin(newer, 'constructor')).toBeUndefined();

  const wished = resolveReasoning(model(reasons), { reasoningEffort: 'extreme' });
  expect(reasoningFields(newer, 'm', model(reasons), wished)).toEqual({
    enableThinking: true,
    reasoningEffort: 'extreme',
    reasoningByModel: {
      ...newer.reasoningByModel,
      m: { enableThinking: true, reasoningEffort: 'extreme', reasoningPro: false },
    },
  });
});
