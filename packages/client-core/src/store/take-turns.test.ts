import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { shareNextRun, takeTurns } from './take-turns';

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
});

test('requests that hang hold up the next, one after another', async () => {
  const clock = createDrivenClock();
  const inTurn = takeTurns(clock);
  const begun: string[] = [];
  for (const name of ['a', 'b', 'c']) {
    void inTurn(() => {
      begun.push(`${name} ${clock.now()}`);
      return new Promise(() => {});
    });
  }
  await clock.advanceAsync(60_000);
  expect(begun).toEqual(['a 0', 'b 10000', 'c 20000']);
  expect(clock.pending).toBe(0);
});
