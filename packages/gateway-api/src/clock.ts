import { abortError } from './abort';

/** Time for everything that waits, measures or compares, so that a test or a simulation can drive it. */
export interface Clock {
  /** Milliseconds since the epoch. */
  now(): number;
  /** Milliseconds that changes of the computer's clock don't affect. Use them only for durations. */
  monotonicNow(): number;
  /** Runs the task once, `ms` from now. Returns a function that cancels it. */
  after(ms: number, task: () => void): () => void;
}

export const systemClock: Clock = {
  now: Date.now,
  monotonicNow,
  after(ms, task) {
    const timer = setTimeout(task, ms);
    return () => clearTimeout(timer);
  },
};

export function monotonicNow() {
  return performance.now();
}

/** Resolves after `ms`, or rejects with the abort error as soon as the signal fires. */
export function sleep(ms: number, signal?: AbortSignal, clock = systemClock): Promise<void> {
  return new Promise((resolve, reject) => {
    if (signal?.aborted) return reject(abortError());
    const abort = () => {
      cancel();
      reject(abortError());
    };
    const cancel = clock.after(ms, () => {
      signal?.removeEventListener('abort', abort);
      resolve();
    });
    signal?.addEventListener('abort', abort, { once: true });
  });
}
