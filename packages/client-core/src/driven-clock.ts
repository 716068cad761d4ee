import type { Clock } from '@vorn/gateway-api/clock';

/** For tests: time stands still until `advance` moves it, running on its way what falls due, in order. */
export function createDrivenClock(startMs = 0) {
  let time = startMs;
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
  const advance = (ms: number) => {
    const end = time + ms;
    for (;;) {
      const [next] = [...timers].filter((timer) => timer.at <= end).sort((a, b) => a.at - b.at);
      if (!next) break;
      timers.delete(next);
      time = next.at;
      next.task();
    }
    time = end;
  };
  return { ...clock, advance };
}
