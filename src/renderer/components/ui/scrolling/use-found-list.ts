import { useLayoutEffect, useRef } from 'react';

/** Returns the ref of a list that is searched. With each new query, the list begins at its top again. */
export function useFoundList(query: string) {
  const list = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another query finds other rows
  useLayoutEffect(() => void list.current?.scrollTo(0, 0), [query]);
  return list;
}
