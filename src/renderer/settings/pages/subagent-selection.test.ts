/*
 * Checks buildSubagentSelection on models that go through ModelOptionSchema first, so the cases
 * write fields in the gateway's snake_case while the builder reads the parsed form. Each row gives
 * the model's fields, what is staged, and the expected thinking, effort and pro in that order.
 */
import { ModelOptionSchema } from '@vorn/gateway-api/models';
import { expect, test } from 'vitest';
import { buildSubagentSelection } from './subagent-selection';

const REASONS = { supports_reasoning: true, reasoning_efforts: ['low', 'high'], default_reasoning_effort: 'high' };
/**
 * With the toggle, thinking needs a staged true; without it, a model that supports reasoning
 * thinks even when false is staged.
 */
const SWITCHED = { ...REASONS, has_thinking_toggle: true, supports_reasoning_pro: true };

test.each([
  ['thinks always', REASONS, { thinking: false }, [true, 'high', false]],
  ['knows the effort no more', REASONS, { effort: 'extreme' }, [true, undefined, false]],
  ['was not told to think', SWITCHED, { effort: 'low', pro: true }, [false, undefined, false]],
  ['was told all', SWITCHED, { thinking: true, effort: 'low', pro: true }, [true, 'low', true]],
  ['never thinks', {}, { thinking: true, effort: 'low', pro: true }, [false, undefined, false]],
])('subagents on a model that %s', (_, fields, staged, expected) => {
  const model = ModelOptionSchema.parse({
    model_id: 'm',
    name: 'M',
    tier: 'standard',
    supports_vision: false,
    ...fields,
  });
  const { enableThinking, reasoningEffort, reasoningPro } = buildSubagentSelection(model, staged);
  expect([enableThinking, reasoningEffort, reasoningPro]).toEqual(expected);
});
