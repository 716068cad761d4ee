import type { Clock } from '@vorn/gateway-api/clock';

/** A request whose answer doesn't come holds up the next for so long. */
const ANSWER_WAIT_MS = 10_000;

/** Sends requests one after another. One that has to be repeated could otherwise arrive after a later one, and undo it. */
export function takeTurns(clock: Clock) {
  let isFree = Promise.resolve();
  return <Answer>(request: () => Promise<Answer>): Promise<Answer> => {
    const turn = isFree.then(request);
    isFree = isFree.then(() => untilAnswered(turn, clock));
    return turn;
  };
}

/**
 * What is being fetched may be older than what a caller has just heard of. So all who call meanwhile share the next run,
 * which follows this one.
 */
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

/** Whether it succeeds or fails. */
export function untilAnswered(request: Promise<unknown>, clock: Clock): Promise<void> {
  return new Promise((resolve) => {
    const stopWaiting = clock.after(ANSWER_WAIT_MS, resolve);
    const end = () => {
      stopWaiting();
      resolve();
    };
    request.then(end, end);
  });
}
