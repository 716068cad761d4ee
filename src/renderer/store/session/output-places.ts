import type { OutputPlace } from '@vorn/client-core/automation/output-in-turns';

// For a gateway without HTTP/2, the browser has six connections, which all windows share. The output of a running job
// occupies one for as long as the job runs. So only half of them are for output, and the others stay free for messages
// and all else.

const PLACES = ['vorn-job-output-1', 'vorn-job-output-2', 'vorn-job-output-3'];
const TURN_MS = 1000;
const REPLY_WAIT_MS = 10_000;

/** Waits for one of the places, which all windows share. Its holder keeps the place until others ask for it. */
export async function takeOutputPlace(signal?: AbortSignal): Promise<OutputPlace> {
  // A hidden window gets such messages in time, while its own timer could be late by a minute.
  const wishes = new BroadcastChannel('vorn-job-output');
  let asked = 0;
  const asking = setInterval(() => wishes.postMessage(PLACES[asked++ % PLACES.length]), TURN_MS / PLACES.length);
  try {
    const { name, leave } = await firstFree(signal);
    const turn = new AbortController();
    let end = performance.now() + REPLY_WAIT_MS;
    wishes.onmessage = ({ data }) => {
      if (data === name && performance.now() >= end) turn.abort();
    };
    return {
      over: turn.signal,
      stay() {
        end = performance.now() + TURN_MS;
      },
      leave() {
        wishes.close();
        leave();
      },
    };
  } catch (error) {
    wishes.close();
    throw error;
  } finally {
    clearInterval(asking);
  }
}

/** Resolves with the first free place. The places are locks, which are also released when their window crashes. */
function firstFree(signal?: AbortSignal): Promise<{ name: string; leave: () => void }> {
  return new Promise((resolve, reject) => {
    const found = new AbortController();
    const either = signal ? AbortSignal.any([signal, found.signal]) : found.signal;
    for (const name of PLACES) {
      const hold = () =>
        new Promise<void>((leave) => {
          if (either.aborted) return leave(); // another was free at the same moment
          found.abort();
          resolve({ name, leave });
        });
      navigator.locks.request(name, { signal: either }, hold).catch(reject);
    }
  });
}
