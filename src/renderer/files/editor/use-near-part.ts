import { areSame } from '@vorn/client-core/store/are-same';
import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';

/** In pixels. What lies this close to the window's edges counts as near. */
const MARGIN = 500;
/** In pixels. The near part changes in steps, so that few scrolls render anything. */
const STEP = 300;

/**
 * Returns which part of an element is near the view, whatever scrolls it, and how large a letter is: where the window is
 * zoomed, a line is not exactly as high as its style says. `letter` holds one letter.
 */
export function useNearPart(element: RefObject<HTMLElement | null>, letter: RefObject<HTMLElement | null>) {
  const [near, setNear] = useState({ top: 0, bottom: MARGIN, letterWidth: 7.2, lineHeight: 18, width: 0 });
  const [read] = useState(() => {
    let latest = near;
    return () => {
      const box = element.current?.getBoundingClientRect();
      const { width: letterWidth = 0, height: lineHeight = 0 } = letter.current?.getBoundingClientRect() ?? {};
      if (!box || !lineHeight) return null; // hidden
      const isFar = box.bottom < -MARGIN || box.top > innerHeight + MARGIN;
      const next = {
        top: isFar ? 0 : Math.floor((-box.top - MARGIN) / STEP) * STEP,
        bottom: isFar ? 0 : Math.ceil((innerHeight - box.top + MARGIN) / STEP) * STEP,
        letterWidth,
        lineHeight,
        width: element.current?.parentElement?.clientWidth ?? 0,
      };
      if (areSame(Object.values(latest), Object.values(next))) return null;
      latest = next;
      return () => setNear(next);
    };
  });
  useLayoutEffect(() => {
    const box = element.current?.parentElement;
    if (!box) return;
    read()?.();
    return watch({ box, read });
  }, [element, read]);
  return near;
}

interface Watched {
  box: Element;
  /** Returns what renders the part that has come near, or null if nothing has changed. */
  read(): (() => void) | null;
}

const allWatched = new Set<Watched>();
let sizes: ResizeObserver | undefined;

/** Calls `read` when a scroll or resize may have moved the element. Returns what ends it. */
function watch(watched: Watched): () => void {
  sizes ??= new ResizeObserver(() => drawNear(() => true));
  if (allWatched.size === 0) document.addEventListener('scroll', onScroll, { capture: true, passive: true });
  allWatched.add(watched);
  watchSizes();
  return () => {
    allWatched.delete(watched);
    watchSizes();
    if (allWatched.size === 0) document.removeEventListener('scroll', onScroll, { capture: true });
  };
}

/** Observes all ancestors: whatever grows above an element and moves it also enlarges an ancestor of both. */
function watchSizes() {
  sizes?.disconnect();
  for (const { box } of allWatched)
    for (let one: Element | null = box; one; one = one.parentElement) sizes?.observe(one);
}

const onScroll = ({ target }: Event) => drawNear(({ box }) => target instanceof Node && target.contains(box));

/** Measures all elements before it renders any, so that the page is laid out once. */
function drawNear(isMoved: (watched: Watched) => boolean) {
  const draws = [...allWatched].flatMap((watched) => (isMoved(watched) ? (watched.read() ?? []) : []));
  if (draws.length === 0) return;
  // Rendered at once: after a long scroll, the text would otherwise be missing for a moment.
  flushSync(() => {
    for (const draw of draws) draw();
  });
}
