import { useLayoutEffect, useRef, useState } from 'react';
import { drawInTurn } from '../draw-in-turn';

/** How much of a part is drawn. With `names`, rows can already be found by a search and counted. */
type Drawn = 'nothing' | 'names' | 'all';

/**
 * Returns how much to draw of one part of a list that may have thousands of rows. Parts out of view take up their space
 * at once, get their names when the window has time, and the rest when they come near the view. The element needs
 * `content-visibility: auto`, and a fixed height while it is empty.
 */
export function useDrawnPart() {
  const [drawn, setDrawn] = useState<Drawn>('nothing');
  const part = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = part;
    if (!element || drawn === 'all') return;
    const { top, bottom } = element.getBoundingClientRect();
    if (top < innerHeight && bottom > 0) {
      setDrawn('all');
      return;
    }
    const cancel = drawn === 'nothing' ? drawInTurn(() => setDrawn('names')) : undefined;
    const comeNear = (event: Event) => {
      if ((event as ContentVisibilityAutoStateChangeEvent).skipped) return;
      cancel?.(); // names that come later would take back the rest
      setDrawn('all');
    };
    element.addEventListener('contentvisibilityautostatechange', comeNear);
    return () => {
      element.removeEventListener('contentvisibilityautostatechange', comeNear);
      cancel?.();
    };
  }, [drawn]);
  return [part, drawn] as const;
}
