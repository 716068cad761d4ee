import type { Clock } from './clock';

/** For tests: a clock on which every wait is over at once, and which remembers how long each would have been. */
export function createSkippingClock() {
  const waits: number[] = [];
  let time = 0;
  const clock: Clock = {
    now: () => time,
    monotonicNow: () => time,
    after(ms, task) {
      let cancelled = false;
      setTimeout(() => {
        if (cancelled) return;
        waits.push(ms);
        time += ms;
        task();
      });
      return () => {
        cancelled = true;
      };
    },
  };
  const advance = (ms: number) => {
    time += ms;
  };
  return { ...clock, waits, advance };
}
