/*
 * Plays a gateway that refuses connections after set times, and compares the pauses between
 * checks.
 */
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { expect, test } from 'vitest';
import { createPacedCheck } from './paced-check';

test('checks at once, ever later while the gateway goes on refusing, and at once again after a good connection', () => {
  const clock = createDrivenClock();
  const checks: number[] = [];
  /** How long each connection lasts until it is refused. */
  const connections = [0, 0, 0, 30_000, 70_000, 0];
  const paced = createPacedCheck(
    () => {
      checks.push(clock.now());
      const lasts = connections.shift();
      if (lasts !== undefined) clock.after(lasts, paced.request);
    },
    300_000,
    clock,
  );
  paced.request();
  clock.advance(600_000);
  // The fourth connection lasts 30 s, too short to reset the pause, so 16 s follow. The fifth
  // lasts 70 s, over the limit of 60 s, so its check comes at once.
  const pauses = checks.map((at, index) => at - (checks[index - 1] ?? 0));
  expect(pauses).toEqual([0, 2000, 4000, 8000, 30_000 + 16_000, 70_000, 2000]);

  paced.request();
  paced.stop();
  clock.advance(600_000);
  expect(checks).toHaveLength(7);
});
