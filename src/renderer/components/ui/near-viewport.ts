import { useCallback, useState } from 'react';

/** How far above and below the visible area an element counts as near. */
const NEAR = '1000px 0px';

const callbacks = new WeakMap<Element, (isNear: boolean) => void>();
let observer: IntersectionObserver | undefined;

/** Watches an element. All share one observer, since there may be hundreds of images. Returns a function that stops this. */
function watch(element: Element, onChange: (isNear: boolean) => void) {
  observer ??= createObserver();
  callbacks.set(element, onChange);
  observer.observe(element);
  return () => {
    callbacks.delete(element);
    observer?.unobserve(element);
  };
}

/** Not within `watch`: a function made there would keep the first element, and its whole thread, in memory for ever. */
const createObserver = () =>
  new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) callbacks.get(target)?.(isIntersecting);
    },
    // `rootMargin` moves out the window's edges, `scrollMargin` those of scroll boxes within it.
    { rootMargin: NEAR, scrollMargin: NEAR },
  );

/** Returns the ref of the element to watch, and whether that is in view or soon will be. */
export function useNearViewport() {
  const [isNear, setIsNear] = useState(false);
  const ref = useCallback((element: Element | null) => (element ? watch(element, setIsNear) : undefined), []);
  return [ref, isNear] as const;
}
