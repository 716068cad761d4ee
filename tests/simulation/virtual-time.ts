import type { Clock } from '@vorn/gateway-api/clock';

interface Timer {
  at: number;
  task: () => void;
}

/** Resolves when all code that can run now has run, and all that it sent within this process has arrived. */
const everythingSettles = () => new Promise<void>((resolve) => setImmediate(resolve));

/** The time of a whole run. It moves on only while `pass` runs, as fast as the code can follow. */
export class VirtualTime {
  #now = Date.UTC(2026, 0, 5, 9);
  /** In reverse order: the timer that is due next comes last. */
  readonly #timers: Timer[] = [];

  readonly now = () => this.#now;

  readonly after = (ms: number, task: () => void) => {
    const timer = { at: this.#now + Math.max(0, ms), task };
    const place = this.#timers.findLastIndex(({ at }) => at > timer.at) + 1;
    this.#timers.splice(place, 0, timer);
    return () => {
      const index = this.#timers.indexOf(timer);
      if (index >= 0) this.#timers.splice(index, 1);
    };
  };

  readonly wait = (ms: number) => new Promise<void>((resolve) => void this.after(ms, resolve));

  async pass(ms: number) {
    const end = this.#now + ms;
    await everythingSettles();
    for (let next = this.#timers.at(-1); next && next.at <= end; next = this.#timers.at(-1)) {
      this.#timers.pop();
      this.#now = next.at;
      next.task();
      await everythingSettles();
    }
    this.#now = end;
  }
}

/** A page's clock. It may be wrong, like its machine's, and stands still while the machine sleeps. */
export class PageClock implements Clock {
  readonly #timers = new Set<Timer>();
  #overdue: Timer[] = [];
  #state: 'runs' | 'sleeps' | 'has ended' = 'runs';

  constructor(
    private readonly time: VirtualTime,
    /** How many milliseconds the clock is ahead of the gateway's. */
    private readonly aheadMs: number,
  ) {}

  /** Returns how many timers have not run yet. */
  get pending() {
    return this.#timers.size;
  }

  get isAsleep() {
    return this.#state === 'sleeps';
  }

  now() {
    return this.time.now() + this.aheadMs;
  }

  monotonicNow() {
    return this.time.now();
  }

  after(ms: number, task: () => void) {
    const timer = { at: 0, task };
    this.#timers.add(timer);
    const stop = this.time.after(ms, () => this.#isDue(timer));
    return () => {
      this.#timers.delete(timer);
      stop();
    };
  }

  sleep() {
    if (this.#state === 'runs') this.#state = 'sleeps';
  }

  wake() {
    if (!this.isAsleep) return;
    this.#state = 'runs';
    for (const timer of this.#overdue.splice(0)) this.time.after(0, () => this.#isDue(timer));
  }

  end() {
    this.#state = 'has ended';
  }

  #isDue(timer: Timer) {
    if (this.isAsleep) this.#overdue.push(timer);
    else if (this.#timers.delete(timer) && this.#state === 'runs') timer.task();
  }
}
