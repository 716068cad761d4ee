import { useLayoutEffect, useRef } from 'react';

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

const now = () => performance.now() + ahead;

/** Returns whether a press comes after `place` has been the same for long enough. A busy window handles presses late. */
export function useSettled(place: unknown): (press: Press) => boolean {
  const since = useRef(Number.POSITIVE_INFINITY);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change counts
  useLayoutEffect(() => {
    since.current = Number.POSITIVE_INFINITY;
    const frame = requestAnimationFrame(() => {
      since.current = now(); // there is no frame while the window is hidden
    });
    return () => cancelAnimationFrame(frame);
  }, [place]);
  return (press) => press.timeStamp + ahead - since.current >= SETTLE_MS;
}

/** Says why a press didn't count, for whoever looks into it. */
export const tellIgnored = ({ type }: Press, reason: string) => console.debug(`[keys] ignored a ${type}: ${reason}`);
