/*
 * Drives the coalescer with a clock moved by hand and records when each run happens.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { ReconcileCoalescer } from './reconcile-coalescer';

test('runs at once and then at most once in five seconds', () => {
  const clock = createDrivenClock();
  const runs: number[] = [];
  const coalescer = new ReconcileCoalescer(() => runs.push(clock.now()), clock);
  for (const wait of [0, 1000, 2000]) {
    clock.advance(wait);
    coalescer.trigger();
  }
  clock.advance(10_000);
  expect(runs).toEqual([0, 5000]);
  // At 13000 the first call runs at once, the second would wait until 18000, and dispose cancels
  // it.
  coalescer.trigger();
  coalescer.trigger();
  coalescer.dispose();
  clock.advance(10_000);
  expect(runs).toEqual([0, 5000, 13_000]);
});
