import type { Clock } from './clock';

export type DrivenClock = ReturnType<typeof createDrivenClock>;

/** For tests: a clock that stands still until it is moved, and then runs all tasks that fall due, in order. */
export function createDrivenClock() {
  let time = 0;
  const timers = new Set<{ at: number; task: () => void }>();
  const clock: Clock = {
    now: () => time,
    monotonicNow: () => time,
    after(ms, task) {
      const timer = { at: time + ms, task };
      timers.add(timer);
      return () => timers.delete(timer);
    },
  };
  /** Runs the next task that falls due until `end`. Returns false when there is none. */
  const runNext = (end: number) => {
    const [next] = [...timers].filter((timer) => timer.at <= end).sort((a, b) => a.at - b.at);
    time = next?.at ?? end;
    if (!next) return false;
    timers.delete(next);
    next.task();
    return true;
  };
  return {
    ...clock,
    get pending() {
      return timers.size;
    },
    advance(ms: number) {
      const end = time + ms;
      while (runNext(end));
    },
    /** For code that awaits something between its timers: lets promises settle before and after each of them. */
    async advanceAsync(ms: number) {
      const end = time + ms;
      do await new Promise((resolve) => setTimeout(resolve));
      while (runNext(end));
    },
  };
}
