import { sleep } from '@vorn/gateway-api/clock';
import { errorMessage } from '@vorn/gateway-api/http-error';

export const RETRY_MS = 2000;

export interface Freshness {
  /** Reads again: now, or once more when the current read is over. */
  refresh(): void;
  /** What is still being read is no longer used. */
  stop(): void;
}

/** Reads one at a time and repeats a read that failed, telling why; null tells that all is well again. */
export function keepFresh<T>(
  read: () => Promise<T>,
  use: (value: T) => void,
  tellProblem: (problem: string | null) => void,
): Freshness {
  let wanted = false;
  let running = false;
  let stopped = false;

  async function run() {
    running = true;
    while (wanted && !stopped) {
      wanted = false;
      try {
        const value = await read();
        if (stopped) return;
        use(value);
        tellProblem(null);
      } catch (error) {
        if (stopped) return;
        tellProblem(reportFailure(error));
        wanted = true;
        await sleep(RETRY_MS);
      }
    }
    running = false;
  }

  return {
    refresh() {
      wanted = true;
      if (!running) void run();
    },
    stop() {
      stopped = true;
    },
  };
}

/** Gives the user's words for it, and the developer's console the error itself. */
export function reportFailure(error: unknown) {
  console.warn('[workbench]', error);
  return errorMessage(error, navigator.onLine ? 'The gateway could not be reached.' : 'You were offline.');
}
