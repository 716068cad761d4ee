import { ModelOptionSchema } from '@vorn/gateway-api/models';
import { expect, test } from 'vitest';
import { deriveQuotaGate } from '../../store/composer/quota-gate';
import { disabledReason } from './disabled-reason';

const plan = (standard: number, premium: number, rest: object = {}) => ({
  gate: deriveQuotaGate({ standard: { usagePct: standard }, premium: { usagePct: premium } } as never, false),
  isLocked: false,
  allowCreditPicks: true,
  ...rest,
});
const locked = { isLocked: true };
const subagent = { isLocked: true, allowCreditPicks: false };

test.each([
  [{}, plan(0, 0), undefined],
  [{ funding: 'none' }, plan(0, 0), /^No usage available/],
  [{ funding: 'none' }, plan(100, 0), /^Standard usage exhausted/],
  [{}, plan(0, 100), undefined],
  [{ tier: 'premium' }, plan(0, 100), /^Premium usage exhausted/],
  [{}, plan(100, 100), /^Plan usage exhausted/],
  [{ funding: 'quota' }, plan(100, 100), undefined],
  [{ funding: 'quota' }, plan(0, 0, locked), /or with credits/],
  [{ pinnable: true }, plan(0, 0, locked), undefined],
  [{ pinnable: true }, plan(0, 0, subagent), /requires Pro or Max/],
])('a model with %j under %j', (fields, under, reason) => {
  const wire = { model_id: 'm', name: 'M', tier: 'standard', supports_vision: false, ...fields };
  expect(disabledReason(ModelOptionSchema.parse(wire), under) ?? '').toMatch(reason ?? /^$/);
});
