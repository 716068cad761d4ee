import { expect, onTestFinished, test, vi } from 'vitest';
import { inOneWindow } from './in-one-window';

test('a task waits for the one before it, but not for ever', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const endless = vi.fn(() => new Promise<never>(() => {}));
  const next = vi.fn(async () => 'saved');
  void inOneWindow('note', endless);
  const saved = inOneWindow('note', next);
  await expect.poll(() => endless.mock.calls.length).toBe(1);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(next).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(await saved).toBe('saved');
});
