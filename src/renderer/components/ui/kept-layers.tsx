import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Returns the ids that were active last, the latest first: what stays mounted, so that going back to it is instant. */
export function useLatestActive(activeId: string | null, limit: number): readonly string[] {
  const [latest, setLatest] = useState<readonly string[]>([]);
  if (activeId === null || activeId === latest[0]) return latest;
  const next = [activeId, ...latest.filter((id) => id !== activeId)].slice(0, limit);
  setLatest(next);
  return next;
}

/** Always the same stores: for another value, React would look for its readers in all that the layer holds. */
const ShownContext = createContext(createStore(() => true));

/** False while a layer around the caller is hidden, and need not be kept current. */
export const useIsShown = () => useStore(useContext(ShownContext));

/**
 * One of several that lie in the same place. Hidden, it keeps its state and its scroll position, and costs no layout.
 * Siblings must not change their order: an element that moves within the page loses its scroll position.
 */
export function KeptLayer({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const isShown = useIsShown() && isActive;
  const [shown] = useState(() => createStore(() => isShown));
  useLayoutEffect(() => shown.setState(isShown, true), [shown, isShown]);
  // What is hidden so takes no focus, and assistive technology skips it; clipped, the empty box lets presses through.
  // `inert` would do the same at the price of new styles for every element within.
  const look = isActive ? '' : '[clip-path:inset(50%)] [content-visibility:hidden]';
  return (
    <ShownContext value={shown}>
      <div className={`absolute inset-0 ${look}`}>{children}</div>
    </ShownContext>
  );
}
