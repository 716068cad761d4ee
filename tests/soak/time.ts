import { setTimeout as wait } from 'node:timers/promises';

export { wait };

const PATIENCE_MS = 120_000;

/** Asks `isSo` again and again until it returns something true. `what` says in the error what has not come true. */
export async function until(what: string, isSo: () => unknown, patienceMs = PATIENCE_MS) {
  const end = Date.now() + patienceMs;
  while (!(await isSo())) {
    if (Date.now() > end) throw new Error(`In ${patienceMs / 1000} s it did not come true that ${what}.`);
    await wait(25);
  }
}
