import type { Clock } from '@vorn/gateway-api/clock';

/** How long a request waits for the previous one to be answered. */
const ANSWER_WAIT_MS = 10_000;

/** Sends requests one after another: a request that is retried could otherwise arrive after a later one and undo it. */
export function takeTurns(clock: Clock) {
  let isFree = Promise.resolve();
  return <Answer>(request: () => Promise<Answer>): Promise<Answer> => {
    const turn = isFree.then(request);
    isFree = isFree.then(() => untilAnswered(turn, clock));
    return turn;
  };
}

/** Calls during a run share the next run, since the current one may fetch data from before the call's cause. */
export function shareNextRun<Result>(clock: Clock, run: () => Promise<Result>): () => Promise<Result> {
  const inTurn = takeTurns(clock);
  let next: Promise<Result> | null = null;
  return () => {
    next ??= inTurn(() => {
      next = null;
      return run();
    });
    return next;
  };
}

/** Resolves once the request has succeeded or failed, or has taken too long. */
export function untilAnswered(request: Promise<unknown>, clock: Clock, waitMs = ANSWER_WAIT_MS): Promise<void> {
  return new Promise((resolve) => {
    const stopWaiting = clock.after(waitMs, resolve);
    const end = () => {
      stopWaiting();
      resolve();
    };
    request.then(end, end);
  });
}
