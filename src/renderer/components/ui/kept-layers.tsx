import { type ReactNode, useState } from 'react';

/** Returns the ids that were active last, the latest first: what stays mounted, so that going back to it is instant. */
export function useLatestActive(activeId: string | null, limit: number): readonly string[] {
  const [latest, setLatest] = useState<readonly string[]>([]);
  if (activeId === null || activeId === latest[0]) return latest;
  const next = [activeId, ...latest.filter((id) => id !== activeId)].slice(0, limit);
  setLatest(next);
  return next;
}

/**
 * One of several that lie in the same place. Hidden, it keeps its state and its scroll position, and costs no layout.
 * Siblings must not change their order: an element that moves within the page loses its scroll position.
 */
export function KeptLayer({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  // What is hidden so takes no focus, and assistive technology skips it; clipped, the empty box lets presses through.
  // `inert` would do the same at the price of new styles for every element within.
  const look = isActive ? '' : '[clip-path:inset(50%)] [content-visibility:hidden]';
  return <div className={`absolute inset-0 ${look}`}>{children}</div>;
}
