import { ModelOptionSchema } from '@vorn/gateway-api/models';
import { expect, onTestFinished, test, vi } from 'vitest';
import { openTestWindow } from '../test-window';
import { refusedByQuota } from './quota-gate';

const models = ['standard', 'premium'].map((tier) =>
  ModelOptionSchema.parse({ model_id: tier, name: tier, tier, supports_vision: false }),
);

const usage = (standard: number, premium: number) => ({
  period_start: '',
  period_end: '',
  standard: { usage_pct: standard },
  premium: { usage_pct: premium },
});

/** `read` is the usage that the client has read before, and `now` is what the gateway says by now. */
async function openWindow(read: object, now: unknown = read) {
  let answer = read;
  const window = openTestWindow({
    answer() {
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  await window.domain().fetchUsage();
  window.setDomain({ availableModels: models });
  answer = now as object;
  return window;
}

test.each([
  [100, 50, { standard: 'Standard usage exhausted' }],
  [99.9, 120, { premium: 'Premium usage exhausted' }],
  [100, 100, { standard: 'Plan usage exhausted', premium: 'Plan usage exhausted', null: 'Plan usage exhausted' }],
])('with %i %% of standard and %i %% of premium used', async (standard, premium, refused: Record<string, string>) => {
  const { setDomain } = await openWindow(usage(standard, premium));
  for (const modelId of ['standard', 'premium', null]) {
    expect((await refusedByQuota(modelId))?.title).toBe(refused[String(modelId)]);
  }
  setDomain({ bypassQuota: true });
  expect(await refusedByQuota('standard')).toBeNull();
});

test('usage is read again before anything is refused, and only then', async () => {
  const { calls } = await openWindow(usage(100, 10), usage(0, 0));
  const before = calls.length;
  expect(await refusedByQuota('premium')).toBeNull();
  expect(calls).toHaveLength(before);
  expect(await refusedByQuota('standard')).toBeNull();
  expect(calls).toHaveLength(before + 1);
});

test.each([
  ['fails', new Error('unreachable')],
  ['takes too long', new Promise(() => {})],
])('what was known counts while reading usage %s', async (_, answer) => {
  await openWindow(usage(100, 10), answer);
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const refusal = refusedByQuota('standard');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await refusal).toMatchObject({ title: 'Standard usage exhausted' });
});
