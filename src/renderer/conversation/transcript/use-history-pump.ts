import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useRetryOnReturn } from '../../store/gateway/reachability';

interface HistoryPumpOptions {
  isActive: boolean;
  /** How many rows are loaded. */
  rowCount: number;
  /** Some rows have yet to be painted. */
  isPending: boolean;
  hasMore: boolean;
  isLoading: boolean;
  /** Returns whether a page has come. */
  loadMore(): Promise<boolean>;
}

/** How many pages one gesture may load, so that a single fling doesn't load the whole thread. */
const PAGES_PER_GESTURE = 3;
/** A pause of this many milliseconds ends a gesture. */
const GESTURE_GAP_MS = 350;

/**
 * Loads older history while the user is near the top, and until the view is full. In a full view, a page that adds no
 * row, since its calls join a line that is there already, is the last one until the next gesture.
 */
export function useHistoryPump(scroller: RefObject<HTMLElement | null>, options: HistoryPumpOptions) {
  const { isActive, rowCount, isPending, hasMore, isLoading } = options;
  const [pageCount, setPageCount] = useState(0);
  const [hasFailed, setHasFailed] = useState(false);
  const budget = useRef(PAGES_PER_GESTURE);
  /** How many rows there were when the last page was asked for. */
  const rowsBefore = useRef(-1);
  /** A page was asked for and has not come. The next gesture, or the end of an outage, asks for it again. */
  const isAsked = useRef(false);

  const refill = () => {
    budget.current = PAGES_PER_GESTURE;
    rowsBefore.current = -1;
    isAsked.current = false;
  };

  const evaluate = async () => {
    const box = scroller.current;
    // Returns before the box is measured, which would lay out the page.
    if (!isActive || !hasMore || isPending || isLoading) return;
    if (!box || box.clientHeight === 0) return;
    if (box.scrollTop >= box.clientHeight) return refill();
    if (isAsked.current) return;
    const isFull = box.scrollHeight > 2 * box.clientHeight;
    if (isFull) {
      if (budget.current === 0 || rowCount === rowsBefore.current) return;
      budget.current -= 1;
    }
    rowsBefore.current = rowCount;
    isAsked.current = true;
    const hasCome = await options.loadMore();
    setHasFailed(!hasCome);
    if (!hasCome) return;
    isAsked.current = false;
    setPageCount((count) => count + 1);
  };
  const onChange = useEffectEvent(evaluate);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after each of these changes, a page may be due
  useEffect(() => void onChange(), [isActive, rowCount, isPending, hasMore, isLoading, pageCount]);

  const isCut = hasFailed && hasMore;
  useRetryOnReturn(isCut, () => {
    refill();
    void evaluate();
  });

  const lastInput = useRef(Number.NEGATIVE_INFINITY);
  return {
    /** The last page that was asked for has not come. */
    hasFailed: isCut,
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
