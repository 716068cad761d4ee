import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

/** Returns the ids that were active most recently, the latest first. Their layers stay mounted, to return at once. */
export function useLatestActive(activeId: string | null, limit: number): readonly string[] {
  const [latest, setLatest] = useState<readonly string[]>([]);
  if (activeId === null || activeId === latest[0]) return latest;
  const next = [activeId, ...latest.filter((id) => id !== activeId)].slice(0, limit);
  setLatest(next);
  return next;
}

/**
 * Whether the layer is shown. The context holds a store that never changes, since React would search the whole layer
 * for readers of a new value.
 */
const ShownContext = createContext(createStore(() => true));

/** False while a layer around the caller is hidden, and need not be kept current. */
export const useIsShown = () => useStore(useContext(ShownContext));

/**
 * One of several layers in the same place. While hidden, it keeps its state and scroll position, and needs no layout.
 * The order of the layers must not change: an element that moves within the page loses its scroll position.
 */
export function KeptLayer({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  const isShown = useIsShown() && isActive;
  const [shown] = useState(() => createStore(() => isShown));
  useLayoutEffect(() => shown.setState(isShown, true), [shown, isShown]);
  const element = useRef<HTMLDivElement>(null);
  // Styles can tell a layer that was away until it has been painted again.
  useEffect(() => {
    const layer = element.current;
    if (!isActive || !layer) return;
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => layer.removeAttribute('data-away'));
    });
    return () => {
      cancelAnimationFrame(frame);
      layer.setAttribute('data-away', '');
    };
  }, [isActive]);
  // Content hidden in this way can't get the focus, and screen readers skip it. The clipping lets presses through the
  // empty box. `inert` would do the same, but recomputes the styles of every element within.
  const look = isActive ? '' : '[clip-path:inset(50%)] [content-visibility:hidden]';
  return (
    <ShownContext value={shown}>
      <div ref={element} className={`absolute inset-0 ${look}`}>
        {children}
      </div>
    </ShownContext>
  );
}
