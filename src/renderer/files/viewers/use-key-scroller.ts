import { useLayoutEffect, useRef } from 'react';

export const KEY_SCROLLER = '[data-key-scroller]';

/**
 * Returns what makes a scroll box one that the arrow keys scroll. It comes later than the view around it, and takes the
 * focus over from that.
 */
export function useKeyScroller() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { activeElement: focused } = document;
    if (focused !== document.body && focused?.contains(ref.current)) ref.current?.focus({ preventScroll: true });
  }, []);
  return { ref, 'data-key-scroller': '', tabIndex: 0 };
}
