import { isAbortError } from '@vorn/gateway-api/abort';
import { type Clock, sleep } from '@vorn/gateway-api/clock';
import { HttpError, statusOf } from '@vorn/gateway-api/http-error';

/** Something that the user has written and handed over, like a message or a task. `Receipt` says what the gateway has. */
export interface Handover<Receipt> {
  send(): Promise<Receipt>;
  /** Asks the gateway for it, after a request without an answer. Returns null if it isn't there, undefined if unknown. */
  find(): Promise<Receipt | null | undefined>;
  /** Returns null unless a push has already shown that it is there. */
  told?(): Receipt | null;
}

export type Delivery = ReturnType<typeof createDelivery>;

const LOOK_PAUSE_MS = 2000;

/** How long the gateway is asked for something once it has said that it failed to take it. */
const LONGEST_DOUBT_MS = 4000;

/**
 * Takes what the user writes to the gateway: each thing once, and in its order. A request without an answer may have
 * arrived all the same. So each waits here until it is known to be there, refused, or known not to be there, however
 * long that takes. Only then does the next one of its line leave. What the gateway says it has failed to take comes
 * back sooner.
 */
export function createDelivery(clock: Clock) {
  const ending = new AbortController();
  /** What was last handed over in each line, until its fate is known. */
  const lastInLine = new Map<string, Promise<unknown>>();

  async function settle<Receipt>({ send, find, told = () => null }: Handover<Receipt>): Promise<Receipt> {
    ending.signal.throwIfAborted();
    const known = new AbortController();
    const pause = (ms = LOOK_PAUSE_MS) => sleep(ms, AbortSignal.any([ending.signal, known.signal]), clock);

    const findOut = async (error: unknown): Promise<Receipt> => {
      const isRefused = (statusOf(error) ?? 500) < 500;
      if (isRefused || isAbortError(error)) throw error;
      for (;;) {
        const found = told() ?? (await find().catch((failure) => (isPassing(failure) ? undefined : null)));
        if (found === null) throw error;
        if (found !== undefined) return found;
        await pause();
      }
    };
    const giveUp = async (error: HttpError): Promise<never> => {
      await pause(LONGEST_DOUBT_MS);
      throw error;
    };
    /** A push may come long before the answer, on a line that has fallen silent. */
    const beTold = async (): Promise<Receipt> => {
      await pause();
      return told() ?? beTold();
    };
    try {
      const sending = send().catch((error) =>
        error instanceof HttpError ? Promise.race([findOut(error), giveUp(error)]) : findOut(error),
      );
      return await Promise.race([sending, beTold()]);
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

/** Whether the request may get another answer, or one at all, a moment later. */
export function isPassing(error: unknown): boolean {
  const status = statusOf(error) ?? 500;
  return status >= 500 || [401, 408, 429].includes(status);
}
