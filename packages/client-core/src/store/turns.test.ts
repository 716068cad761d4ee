import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { shareNextRun } from './turns';

test('who asks during a run shares the next one, which does not wait for ever', async () => {
  const clock = createDrivenClock();
  const runs: ((failure?: Error) => void)[] = [];
  const fetchList = shareNextRun(
    clock,
    () => new Promise<void>((resolve, reject) => runs.push((failure) => (failure ? reject(failure) : resolve()))),
  );
  const first = [fetchList(), fetchList()];
  await clock.advanceAsync(0);
  const second = [fetchList(), fetchList()];
  await clock.advanceAsync(0);
  expect(runs).toHaveLength(1);
  runs[0]?.(new Error('offline'));
  expect((await Promise.allSettled(first)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  await clock.advanceAsync(0);
  expect(runs).toHaveLength(2);
  runs[1]?.();
  await Promise.all(second);

  void fetchList();
  await clock.advanceAsync(0);
  void fetchList();
  await clock.advanceAsync(10_000);
  expect(runs).toHaveLength(4);
  expect(clock.pending).toBe(0);
});
