import type { Clock } from '@vorn/gateway-api/clock';

export type SessionClock = ReturnType<typeof createSessionClock>;

/** The clock of a session. Timers that are still waiting when the session ends never fire. */
export function createSessionClock(clock: Clock) {
  const cancels = new Set<() => void>();
  let isOver = false;

  return {
    now: () => clock.now(),
    monotonicNow: () => clock.monotonicNow(),
    after(ms: number, task: () => void) {
      if (isOver) return () => {};
      const stop = clock.after(ms, () => {
        cancels.delete(cancel);
        task();
      });
      const cancel = () => {
        cancels.delete(cancel);
        stop();
      };
      cancels.add(cancel);
      return cancel;
    },
    end() {
      isOver = true;
      for (const cancel of cancels) cancel();
    },
  } satisfies Clock & { end(): void };
}
