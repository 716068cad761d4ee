import { availableParallelism, loadavg } from 'node:os';
import { setTimeout as wait } from 'node:timers/promises';

export { wait };

const PATIENCE_MS = 120_000;
const MOST_PATIENCE = 4;

/** Returns how long something may take if it takes `ms` at most on a machine that has nothing else to do. */
export function atThisLoad(ms: number): number {
  const [waiting = 0] = loadavg();
  return ms * Math.min(Math.max(waiting / availableParallelism(), 1), MOST_PATIENCE);
}

/** Asks `isSo` again and again until it returns something true. `what` says in the error what has not come true. */
export async function until(what: string, isSo: () => unknown, patienceMs = PATIENCE_MS) {
  const start = Date.now();
  while (!(await isSo())) {
    const ms = Date.now() - start;
    if (ms > atThisLoad(patienceMs))
      throw new Error(`In ${Math.round(ms / 1000)} s it did not come true that ${what}.`);
    await wait(25);
  }
}

/** Returns a function that tells `write` what happens, each line with the seconds since the start. */
export function tellFromNow(write: (line: string) => void) {
  const start = Date.now();
  return (text: string) => write(`${((Date.now() - start) / 1000).toFixed(1).padStart(6)}  ${text}`);
}
