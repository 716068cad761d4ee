import { type Clock, systemClock } from '@vorn/gateway-api/clock';

const FIRST_PAUSE_MS = 2000;
const MAX_PAUSE_MS = 300_000;
/** If the last check is longer ago than this, the pauses begin anew. */
const STEADY_MS = 60_000;

/**
 * Checks the token after the gateway has refused it for a socket. Since the gateway may go on refusing sockets although
 * it finds the token valid, only the first refusal is checked at once, and further ones after ever longer pauses.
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
