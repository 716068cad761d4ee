import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';

interface HistoryPumpOptions {
  isActive: boolean;
  /** How many rows are loaded. */
  rowCount: number;
  /** Some of them have yet to be painted. */
  isPending: boolean;
  hasMore: boolean;
  isLoading: boolean;
  /** Returns whether a page came. */
  loadMore(): Promise<boolean>;
}

/** One fling must not load the whole thread. */
const PAGES_PER_GESTURE = 3;
/** A pause of so many milliseconds ends a gesture. */
const GESTURE_GAP_MS = 350;

/**
 * Loads older history while the user is near the top, and until the view is full. A page can hold nothing but calls that
 * join a line which is there already: then the next one is loaded, too.
 */
export function useHistoryPump(scroller: RefObject<HTMLElement | null>, options: HistoryPumpOptions) {
  const { isActive, rowCount, isPending, hasMore, isLoading } = options;
  const [pageCount, setPageCount] = useState(0);
  const budget = useRef(PAGES_PER_GESTURE);
  /** How many rows there were when the last page was asked for. */
  const rowsBefore = useRef(-1);
  /** A page was asked for and has not come. One that failed is asked for again with the next gesture. */
  const isAsked = useRef(false);

  const refill = () => {
    budget.current = PAGES_PER_GESTURE;
    rowsBefore.current = -1;
    isAsked.current = false;
  };

  const evaluate = useEffectEvent(async () => {
    const box = scroller.current;
    if (!isActive || !hasMore || isPending || isLoading) return; // before anything is measured, which lays out the page
    if (!box || box.clientHeight === 0) return;
    if (box.scrollTop >= box.clientHeight) return refill();
    if (isAsked.current) return;
    const isFull = box.scrollHeight > 2 * box.clientHeight;
    if (isFull && rowCount !== rowsBefore.current) {
      if (budget.current === 0) return;
      budget.current -= 1;
    }
    rowsBefore.current = rowCount;
    isAsked.current = true;
    if (!(await options.loadMore())) return;
    isAsked.current = false;
    setPageCount((count) => count + 1);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each change may be the one that was waited for
  useEffect(() => void evaluate(), [isActive, rowCount, isPending, hasMore, isLoading, pageCount]);

  const lastInput = useRef(Number.NEGATIVE_INFINITY);
  return {
    onScroll: () => void evaluate(),
    onUserInput() {
      const isNewGesture = performance.now() - lastInput.current > GESTURE_GAP_MS;
      lastInput.current = performance.now();
      if (!isNewGesture) return;
      refill();
      void evaluate();
    },
  };
}
