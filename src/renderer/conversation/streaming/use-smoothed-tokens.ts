import { useEffect, useRef, useState } from 'react';

/** The rate until one was measured. */
const PRIOR_TOK_PER_SEC = 40;
const RATE_EMA_ALPHA = 0.3;
/** How far the count may run ahead of the last report. */
const MAX_LEAD_TOKENS = 120;

/** Makes a count that rises evenly between two reports. Times are in milliseconds. */
export function createTokenSmoother(start: number, now: number) {
  let anchor = { count: start, time: now };
  let average = PRIOR_TOK_PER_SEC;
  let shown = start;
  return {
    report(count: number, time: number) {
      const seconds = (time - anchor.time) / 1000;
      const observed = (count - anchor.count) / seconds;
      if (seconds > 0.05 && observed > 0) average = RATE_EMA_ALPHA * observed + (1 - RATE_EMA_ALPHA) * average;
      anchor = { count, time };
    },
    countAt(time: number) {
      const predicted = anchor.count + (average * (time - anchor.time)) / 1000;
      shown = Math.max(shown, Math.min(predicted, anchor.count + MAX_LEAD_TOKENS));
      return Math.round(shown);
    },
    /** Tokens per second. */
    rate: () => average,
  };
}

/**
 * Returns a smooth count of the agent's tokens, which are reported only now and then. A `target` of 0 ends the count.
 * `getRate` returns the tokens per second.
 */
export function useSmoothedTokens(target: number) {
  const [count, setCount] = useState(target);
  const smoother = useRef<ReturnType<typeof createTokenSmoother>>(null);
  const [getRate] = useState(() => () => smoother.current?.rate() ?? 0);
  const isCounting = target > 0;

  useEffect(() => {
    if (!isCounting) return;
    let frame = requestAnimationFrame(function tick(now) {
      if (smoother.current) setCount(smoother.current.countAt(now));
      frame = requestAnimationFrame(tick);
    });
    return () => {
      cancelAnimationFrame(frame);
      smoother.current = null;
      setCount(0);
    };
  }, [isCounting]);

  useEffect(() => {
    if (target === 0) return;
    if (smoother.current) smoother.current.report(target, performance.now());
    else smoother.current = createTokenSmoother(target, performance.now());
  }, [target]);
  return { count: isCounting ? count : 0, getRate };
}
