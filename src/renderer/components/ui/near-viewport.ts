import { useCallback, useState } from 'react';

const callbacks = new WeakMap<Element, (isNear: boolean) => void>();
/** By their distance. All elements share them, since there may be hundreds of images. */
const observers = new Map<number, IntersectionObserver>();

/** Watches an element. Returns a function that stops this. */
function watch(element: Element, distance: number, onChange: (isNear: boolean) => void) {
  const observer = observers.get(distance) ?? createObserver(`${distance}px 0px`);
  observers.set(distance, observer);
  callbacks.set(element, onChange);
  observer.observe(element);
  return () => {
    callbacks.delete(element);
    observer.unobserve(element);
  };
}

/** Not within `watch`: a function made there would keep the first element, and its whole thread, in memory for ever. */
const createObserver = (margin: string) =>
  new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) callbacks.get(target)?.(isIntersecting);
    },
    // `rootMargin` moves out the window's edges, `scrollMargin` those of scroll boxes within it.
    { rootMargin: margin, scrollMargin: margin },
  );

/** Returns the ref of the element to watch, and whether that is in view, or at most so many pixels above or below. */
export function useNearViewport(distance = 1000) {
  const [isNear, setIsNear] = useState(false);
  const ref = useCallback(
    (element: Element | null) => (element ? watch(element, distance, setIsNear) : undefined),
    [distance],
  );
  return [ref, isNear] as const;
}
