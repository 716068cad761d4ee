import { startTransition, useEffect, useState } from 'react';

/** Together they fill a window. */
const STEP = 2;
const IDLE_TIMEOUT_MS = 100;

/** How many of so many parts are drawn: those that fill the window, then more in steps between which it can react. */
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
