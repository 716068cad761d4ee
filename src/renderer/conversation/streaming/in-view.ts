import { createContext, useCallback, useLayoutEffect, useRef } from 'react';

/**
 * Returns whether the user sees the conversation. It is a function, so that rows are not rendered again when this
 * changes.
 */
export const InViewContext = createContext<() => boolean>(() => true);

export function useInViewContext(isInView: boolean): () => boolean {
  const latest = useRef(isInView);
  useLayoutEffect(() => {
    latest.current = isInView;
  }, [isInView]);
  return useCallback(() => latest.current && !document.hidden, []);
}
