import { untilAnswered } from '@vorn/client-core/store/take-turns';
import { systemClock } from '@vorn/gateway-api/clock';

/** Longer than a few slow requests take. An answer that stops halfway may never end. */
const LONGEST_WAIT_MS = 120_000;

/** Runs the task while no other window of this machine runs one of the same name, unless that never ends. */
export async function inOneWindow<Answer>(name: string, task: () => Promise<Answer>): Promise<Answer> {
  const { run } = await navigator.locks.request(name, async () => {
    const run = task();
    await untilAnswered(run, systemClock, LONGEST_WAIT_MS);
    return { run }; // a promise by itself would be awaited here
  });
  return run;
}
