import { createContext, useCallback, useLayoutEffect, useRef } from 'react';

/** Tells whether anybody sees the conversation. A function, so that its rows are not drawn anew when this changes. */
export const InViewContext = createContext<() => boolean>(() => true);

export function useInViewContext(isInView: boolean): () => boolean {
  const latest = useRef(isInView);
  useLayoutEffect(() => {
    latest.current = isInView;
  }, [isInView]);
  return useCallback(() => latest.current && !document.hidden, []);
}
