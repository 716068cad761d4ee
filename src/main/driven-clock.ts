import { setImmediate } from 'node:timers/promises';
import type { Clock } from './clock';

/** For tests: time stands still until `advance` moves it. */
export class DrivenClock implements Clock {
  #now = Date.UTC(2030, 0, 1);
  #timers = new Set<{ at: number; run: () => void }>();

  now() {
    return this.#now;
  }

  after(ms: number, run: () => void) {
    const timer = { at: this.#now + ms, run };
    this.#timers.add(timer);
    return () => void this.#timers.delete(timer);
  }

  /** Runs what falls due, in order, and lets the promises and streams behind it settle each time. */
  async advance(ms: number) {
    const end = this.#now + ms;
    await setImmediate();
    for (let next = this.#next(end); next; next = this.#next(end)) {
      this.#now = next.at;
      this.#timers.delete(next);
      next.run();
      await setImmediate();
    }
    this.#now = end;
  }

  get pending() {
    return this.#timers.size;
  }

  #next(end: number) {
    const due = [...this.#timers].filter((timer) => timer.at <= end);
    return due.sort((a, b) => a.at - b.at)[0];
  }
}
