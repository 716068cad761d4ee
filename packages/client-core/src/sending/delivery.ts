import { isAbortError } from '@vorn/gateway-api/abort';
import { type Clock, sleep } from '@vorn/gateway-api/clock';
import { HttpError, statusOf } from '@vorn/gateway-api/http-error';

/** Something that the user has written and handed over, like a message or a task. `Receipt` says what the gateway has. */
export interface Handover<Receipt> {
  send(): Promise<Receipt>;
  /** Asks the gateway for it, after a request without an answer. Returns null if it isn't there. */
  find(): Promise<Receipt | null>;
  /** Returns null unless a push has already shown that it is there. */
  told?(): Receipt | null;
}

export type Delivery = ReturnType<typeof createDelivery>;

const LOOK_PAUSE_MS = 2000;

/**
 * Takes what the user writes to the gateway: each thing once, and in its order. A request without an answer may have
 * arrived all the same. So each waits here until it is known to be there, refused, or known not to be there, however
 * long that takes. Only then does the next one of its line leave.
 */
export function createDelivery(clock: Clock) {
  const ending = new AbortController();
  /** What was last handed over in each line, until its fate is known. */
  const lastInLine = new Map<string, Promise<unknown>>();

  async function settle<Receipt>({ send, find, told = () => null }: Handover<Receipt>): Promise<Receipt> {
    ending.signal.throwIfAborted();
    const known = new AbortController();
    const pause = () => sleep(LOOK_PAUSE_MS, AbortSignal.any([ending.signal, known.signal]), clock);

    const findOut = async (error: unknown): Promise<Receipt> => {
      if (!mayHaveArrived(error)) throw error;
      for (;;) {
        // A failed question says nothing, unless even the place is gone.
        const found = told() ?? (await find().catch((failure) => (statusOf(failure) === 404 ? null : undefined)));
        if (found === null) throw error;
        if (found !== undefined) return found;
        await pause();
      }
    };
    /** A push may come long before the answer, on a line that has fallen silent. */
    const beTold = async (): Promise<Receipt> => {
      await pause();
      return told() ?? beTold();
    };
    try {
      return await Promise.race([send().catch(findOut), beTold()]);
    } finally {
      known.abort();
    }
  }

  /** Rejects if the gateway doesn't have it. All that waits behind it in its line then comes back with it. */
  function deliver<Receipt>(line: string, thing: Handover<Receipt>): Promise<Receipt> {
    const before = lastInLine.get(line);
    const fate = before === undefined ? settle(thing) : before.then(() => settle(thing));
    lastInLine.set(line, fate);
    const leave = () => {
      if (lastInLine.get(line) === fate) lastInLine.delete(line);
    };
    fate.then(leave, leave);
    return fate;
  }

  return {
    deliver,
    /** Gives back all that has not arrived for certain: the next session may be another user's. */
    end: () => ending.abort(),
  };
}

/** Returns false if the gateway has refused the request, or if it was never sent. */
export function mayHaveArrived(error: unknown): boolean {
  const isRefusal = error instanceof HttpError && error.status < 500;
  return !isRefusal && !isAbortError(error);
}
