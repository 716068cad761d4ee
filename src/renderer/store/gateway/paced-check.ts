import { type Clock, systemClock } from '@vorn/gateway-api/clock';

const FIRST_PAUSE_MS = 2000;
/** If the last check is longer ago than this, the pauses begin anew. */
const STEADY_MS = 60_000;

/**
 * Runs a check whenever it is requested, but for a cause that comes again and again only after ever longer pauses. A
 * gateway may go on refusing sockets, for example, although it finds the token valid.
 */
export function createPacedCheck(check: () => void, maxPauseMs: number, clock: Clock = systemClock) {
  let pauseMs = 0;
  let checkedAt = Number.NEGATIVE_INFINITY;
  let cancel: (() => void) | null = null;
  return {
    request() {
      if (cancel) return;
      if (clock.monotonicNow() - checkedAt > STEADY_MS) pauseMs = 0;
      cancel = clock.after(pauseMs, () => {
        cancel = null;
        checkedAt = clock.monotonicNow();
        check();
      });
      pauseMs = Math.min(Math.max(FIRST_PAUSE_MS, pauseMs * 2), maxPauseMs);
    },
    stop: () => cancel?.(),
  };
}
