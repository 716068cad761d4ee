import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { Spinner } from '../controls/spinner';
import { prefersReducedMotion } from './reduced-motion';

// Loading indicators appear after a delay, and then stay for a minimum time, so that they never flicker.

export const LOADING_APPEAR_DELAY_MS = 150;
export const LOADING_MIN_HOLD_MS = 300;
const SETTLE_MS = 250;

/** Returns true once loading has lasted for the delay. */
export function useDeferredLoading(loading: boolean, delayMs = LOADING_APPEAR_DELAY_MS): boolean {
  const [isDue, setIsDue] = useState(false);
  useEffect(() => {
    if (!loading) return;
    const timer = setTimeout(() => setIsDue(true), delayMs);
    return () => {
      clearTimeout(timer);
      setIsDue(false);
    };
  }, [loading, delayMs]);
  return loading && isDue;
}

/** Returns true while loading, and then until an indicator that has appeared was visible for its minimum time. */
export function useHeldLoading(loading: boolean): boolean {
  const [isHeld, setIsHeld] = useState(loading);
  const start = useRef<number>(null);
  useLayoutEffect(() => {
    if (loading) {
      start.current ??= performance.now();
      setIsHeld(true);
      return;
    }
    const end = () => {
      start.current = null;
      setIsHeld(false);
    };
    const seen = performance.now() - (start.current ?? Number.NEGATIVE_INFINITY) - LOADING_APPEAR_DELAY_MS;
    if (seen < 0 || seen >= LOADING_MIN_HOLD_MS) return end();
    const timer = setTimeout(end, LOADING_MIN_HOLD_MS - seen);
    return () => clearTimeout(timer);
  }, [loading]);
  return loading || isHeld;
}

/** Returns the class for the label of work that is running. */
export const shimmerClass = () => (prefersReducedMotion() ? 'opacity-40' : 'shimmer-wave');

/** Returns the class for a label that shimmers while loading, and comes to rest afterwards. */
export function useShimmerSettle(loading: boolean): string {
  const isShimmering = useDeferredLoading(loading);
  const [isSettling, setIsSettling] = useState(false);
  useLayoutEffect(() => {
    if (!isShimmering) return;
    setIsSettling(false);
    return () => setIsSettling(!prefersReducedMotion());
  }, [isShimmering]);
  useEffect(() => {
    if (!isSettling) return;
    const timer = setTimeout(() => setIsSettling(false), SETTLE_MS);
    return () => clearTimeout(timer);
  }, [isSettling]);
  if (isShimmering) return shimmerClass();
  return isSettling ? 'shimmer-wave shimmer-wave-settling' : '';
}

interface LoadingRowProps {
  label: string;
  /** The class of the row's padding. */
  className?: string;
}

export function LoadingRow({ label, className = 'px-3 py-2' }: LoadingRowProps) {
  return (
    <div className={`loading-appear flex items-center gap-2 ${className}`}>
      <span className="flex w-4 shrink-0 justify-center">
        <Spinner size={12} />
      </span>
      <span className="text-small opacity-30">{label}</span>
    </div>
  );
}
