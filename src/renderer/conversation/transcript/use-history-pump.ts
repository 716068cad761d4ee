import type { RowKey } from '@vorn/client-core/transcript/row-keys';
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react';

interface HistoryPumpOptions {
  isActive: boolean;
  keys: readonly RowKey[];
  /** Loaded rows have yet to be painted. */
  isPending: boolean;
  hasMore: boolean;
  isLoading: boolean;
  loadMore(): void;
}

/** One fling must not load the whole thread. */
const PAGES_PER_GESTURE = 3;
/** A pause of so many milliseconds ends a gesture. */
const GESTURE_GAP_MS = 350;

/** Loads older history while the user is near the top, and until the view is full. */
export function useHistoryPump(scroller: RefObject<HTMLElement | null>, options: HistoryPumpOptions) {
  const { isActive, keys, isPending, hasMore, isLoading } = options;
  const budget = useRef(PAGES_PER_GESTURE);
  /** The rows for which a page was asked. */
  const armed = useRef<readonly RowKey[]>(null);
  const lastInput = useRef(Number.NEGATIVE_INFINITY);
  const refill = () => {
    budget.current = PAGES_PER_GESTURE;
    armed.current = null;
  };

  const evaluate = useEffectEvent(() => {
    const box = scroller.current;
    if (!isActive || !box || box.clientHeight === 0) return;
    if (box.scrollTop >= box.clientHeight) return refill();
    const isFull = box.scrollHeight > 2 * box.clientHeight;
    if (isPending || !hasMore || isLoading || armed.current === keys || (isFull && budget.current === 0)) return;
    if (isFull) budget.current -= 1;
    armed.current = keys;
    options.loadMore();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change may be the one that was waited for
  useEffect(() => evaluate(), [isActive, keys, isPending, hasMore, isLoading]);

  return {
    onScroll: () => evaluate(),
    onUserInput() {
      const isNewGesture = performance.now() - lastInput.current > GESTURE_GAP_MS;
      lastInput.current = performance.now();
      if (!isNewGesture) return;
      refill();
      evaluate();
    },
  };
}
