import { startTransition, useEffect, useState } from 'react';

/** How many parts are drawn at a time. Two fill a window. */
const STEP = 2;
const IDLE_TIMEOUT_MS = 100;

/**
 * Returns how many of `count` parts to draw: at first those that fill the window, then more in steps, between which the
 * window can react.
 */
export function useDrawnCount(count: number): number {
  const [drawn, setDrawn] = useState(STEP);
  useEffect(() => {
    if (drawn === Number.POSITIVE_INFINITY) return;
    const next = drawn + STEP < count ? drawn + STEP : Number.POSITIVE_INFINITY;
    const idle = requestIdleCallback(() => startTransition(() => setDrawn(next)), { timeout: IDLE_TIMEOUT_MS });
    return () => cancelIdleCallback(idle);
  }, [drawn, count]);
  return Math.min(drawn, count);
}
