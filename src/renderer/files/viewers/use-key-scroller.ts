import { useLayoutEffect, useRef } from 'react';

export const KEY_SCROLLER = '[data-key-scroller]';

/**
 * Returns the props of a box that the arrow keys scroll. If the view around the box has the focus, the box takes it
 * over.
 */
export function useKeyScroller() {
  const ref = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { activeElement: focused } = document;
    if (focused !== document.body && focused?.contains(ref.current)) ref.current?.focus({ preventScroll: true });
  }, []);
  return { ref, 'data-key-scroller': '', tabIndex: 0 };
}
