/** A source of time. With one of its own, a test decides when time passes. */
export interface Time {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Runs the task once, after `ms`. Returns a function that cancels it. */
  after(ms: number, task: () => void): () => void;
}

const systemTime: Time = {
  now: () => Date.now(),
  after(ms, task) {
    const timer = setTimeout(task, ms);
    return () => clearTimeout(timer);
  },
};

export class Clock {
  #travelledTo: number | null = null;

  constructor(private readonly time: Time = systemTime) {}

  now(): number {
    return this.#travelledTo ?? this.time.now();
  }

  /**
   * Returns the present time, or the next millisecond after `earlier` if that is later. Clients keep the state with the
   * latest time, so two states must never have the same one.
   */
  nowAfter(earlier: string | null | undefined): number {
    return Math.max(this.now(), earlier ? Date.parse(earlier) + 1 : 0);
  }

  /** Returns a time in the form that records and events use. */
  timestamp(time = this.now()): string {
    return new Date(time).toISOString();
  }

  timestampAfter(earlier: string | null | undefined): string {
    return this.timestamp(this.nowAfter(earlier));
  }

  /** Runs `work` as if it were that time. `work` must not wait for anything. */
  at<Result>(time: number, work: () => Result): Result {
    const before = this.#travelledTo;
    this.#travelledTo = time;
    try {
      return work();
    } finally {
      this.#travelledTo = before;
    }
  }

  after(ms: number, task: () => void): () => void {
    return this.time.after(ms, task);
  }

  /** Runs the task again and again. Returns a function that ends this. */
  every(ms: number, task: () => void): () => void {
    let cancel = () => {};
    const wait = () => {
      cancel = this.after(ms, () => {
        wait();
        task();
      });
    };
    wait();
    return () => cancel();
  }

  /** Resolves after `ms`, or rejects as soon as the signal fires. */
  wait(ms: number, signal?: AbortSignal): Promise<void> {
    return new Promise((resolve, reject) => {
      signal?.throwIfAborted();
      const cancel = this.after(ms, () => {
        signal?.removeEventListener('abort', abort);
        resolve();
      });
      const abort = () => {
        cancel();
        reject(signal?.reason);
      };
      signal?.addEventListener('abort', abort, { once: true });
    });
  }
}

/** Returns a comparator that sorts by a time which all rows have, the latest first. */
export const latestFirst =
  <Name extends string>(name: Name) =>
  (a: Readonly<Record<Name, string>>, b: Readonly<Record<Name, string>>) =>
    a[name] < b[name] ? 1 : a[name] > b[name] ? -1 : 0;
