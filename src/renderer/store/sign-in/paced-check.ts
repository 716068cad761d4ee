import { type Clock, systemClock } from '@vorn/gateway-api/clock';

const FIRST_PAUSE_MS = 2000;
const MAX_PAUSE_MS = 300_000;
/** A connection that lasted this long was a good one. */
const STEADY_MS = 60_000;

/**
 * For sockets that the gateway refuses for their token. It may go on doing so although it finds the token valid: the
 * first refusal asks at once, and those right after it after ever longer pauses.
 */
export function createPacedCheck(check: () => void, clock: Clock = systemClock) {
  let pauseMs = 0;
  let checkedAt = Number.NEGATIVE_INFINITY;
  let cancel = () => {};
  return {
    request() {
      if (clock.monotonicNow() - checkedAt > STEADY_MS) pauseMs = 0;
      cancel();
      cancel = clock.after(pauseMs, () => {
        checkedAt = clock.monotonicNow();
        check();
      });
      pauseMs = Math.min(Math.max(FIRST_PAUSE_MS, pauseMs * 2), MAX_PAUSE_MS);
    },
    stop: () => cancel(),
  };
}
