import { useLayoutEffect, useRef } from 'react';
import { prefersReducedMotion } from '../../components/ui/motion/reduced-motion';

interface CountdownRingProps {
  /** A time as `Date.now` counts it. */
  deadline: number;
  /** The ring is full this long before the deadline. */
  windowMs: number;
}

/** A ring that empties until the deadline. */
export function CountdownRing({ deadline, windowMs }: CountdownRingProps) {
  const rest = useRef<SVGCircleElement>(null);
  useLayoutEffect(() => {
    const emptying = rest.current?.animate(
      { strokeDashoffset: ['0', '1'] },
      { duration: windowMs, fill: 'forwards', easing: prefersReducedMotion() ? 'steps(10)' : 'linear' },
    );
    if (emptying) emptying.currentTime = windowMs - (deadline - Date.now());
    return () => emptying?.cancel();
  }, [deadline, windowMs]);
  return (
    <svg
      width="13"
      height="13"
      viewBox="0 0 13 13"
      fill="none"
      strokeWidth="2"
      className="-rotate-90"
      aria-hidden="true"
    >
      <circle cx="6.5" cy="6.5" r="5" className="stroke-line" />
      <circle ref={rest} cx="6.5" cy="6.5" r="5" pathLength="1" strokeDasharray="1" className="stroke-accent" />
    </svg>
  );
}
