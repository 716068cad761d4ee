import { useLayoutEffect, useState } from 'react';

/**
 * What is new on the screen, or has moved, takes Enter, Escape and clicks after this time, since an earlier press was
 * meant for what was there before. An early press doesn't start that anew: the next one counts.
 */
export const SETTLE_MS = 500;

type Press = Pick<Event, 'type' | 'timeStamp'>;

/** How far tests have moved the clock on. */
let ahead = 0;

/** For tests: as if this much time went by at once. */
export function passTime(ms: number) {
  ahead += ms;
}

/** When the press was made, on the clock of `performance`. */
export const timeOf = ({ timeStamp }: Pick<Event, 'timeStamp'>) => timeStamp + ahead;

/** Tells presses that come early after `start` was called last. A busy window handles presses late. */
export function createSettling() {
  let since = Number.POSITIVE_INFINITY;
  let frame = 0;
  return {
    start() {
      since = Number.POSITIVE_INFINITY;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        since = performance.now() + ahead; // there is no frame while the window is hidden
      });
    },
    isSettled: (press: Press) => timeOf(press) - since >= SETTLE_MS,
  };
}

/** Returns whether a press comes after `place` has been the same for long enough. */
export function useSettled(place: unknown): (press: Press) => boolean {
  const [{ start, isSettled }] = useState(createSettling);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change counts
  useLayoutEffect(start, [place]);
  return isSettled;
}

/** Call this for a press that doesn't count. It says why, for whoever looks into it. */
export const tellIgnored = ({ type }: Press, reason: string) => console.debug(`[keys] ignored a ${type}: ${reason}`);
