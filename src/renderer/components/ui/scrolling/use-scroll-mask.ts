import { type RefObject, useLayoutEffect, useRef } from 'react';

// The class `scroll-mask-y` (or -x, -b, -l) fades out the edges of an element beyond which there is more. The depth of
// each fade depends on the scroll position, which the style sheet doesn't know.

/** The fraction of the scroll range within which a fade grows to its full depth. */
const EASE_ZONE = 0.1;
const MUTATION_OPTS = { childList: true, subtree: true, characterData: true };

type Edge = 't' | 'b' | 'l' | 'r';
type MaskRamps = Record<Edge, number>;

/** The latest depths that each element was given. */
const registry = new WeakMap<Element, MaskRamps>();
/** The observers, which all elements of the window share. */
let observers: { sizes: ResizeObserver; content: MutationObserver } | undefined;

/** Keeps the fades of an element up to date. The element may be mounted later than its owner, and unmounted earlier. */
export function useScrollMask(ref: RefObject<Element | null>) {
  const registered = useRef<Element>(null);
  useLayoutEffect(() => {
    if (ref.current === registered.current) return;
    if (registered.current) unregister(registered.current);
    registered.current = ref.current;
    if (ref.current) register(ref.current);
  });
  useLayoutEffect(
    () => () => {
      if (registered.current) unregister(registered.current);
      registered.current = null;
    },
    [],
  );
}

function register(element: Element) {
  const { sizes, content } = ensureInstalled();
  registry.set(element, { t: -1, b: -1, l: -1, r: -1 });
  update(element);
  sizes.observe(element);
  content.observe(element, MUTATION_OPTS);
}

function unregister(element: Element) {
  registry.delete(element);
  observers?.sizes.unobserve(element);
}

function ensureInstalled() {
  if (observers) return observers;
  const onScroll = ({ target }: Event) => target instanceof Element && update(target);
  document.addEventListener('scroll', onScroll, { capture: true, passive: true });
  observers = {
    sizes: new ResizeObserver((entries) => {
      for (const { target } of entries) update(target);
    }),
    content: new MutationObserver((records) => {
      if (changed.size === 0) requestAnimationFrame(updateChanged);
      for (const { target } of records) collectRegisteredAncestors(target, changed);
    }),
  };
  return observers;
}

/** Elements to measure. Measuring needs the page's layout, so it waits until that is due anyway. */
const changed = new Set<Element>();

function updateChanged() {
  changed.forEach(update);
  changed.clear();
}

function collectRegisteredAncestors(node: Node, into: Set<Element>) {
  for (let element = node instanceof Element ? node : node.parentElement; element; element = element.parentElement)
    if (registry.has(element)) into.add(element);
}

function update(element: Element) {
  const written = registry.get(element);
  if (!written || !(element instanceof HTMLElement)) return;
  const { scrollTop, scrollHeight, clientHeight, scrollLeft, scrollWidth, clientWidth } = element;
  const [t, b] = axisRamps(scrollTop, scrollHeight, clientHeight);
  const [l, r] = axisRamps(scrollLeft, scrollWidth, clientWidth);
  const ramps: MaskRamps = { t, b, l, r };
  for (const edge of Object.keys(ramps) as Edge[]) {
    if (ramps[edge] === written[edge]) continue;
    written[edge] = ramps[edge];
    element.style.setProperty(`--scroll-mask-ramp-${edge}`, String(ramps[edge]));
  }
}

/** Returns the depths of the fades at the start and the end, from 0 to 1. */
export function axisRamps(offset: number, scrollSize: number, clientSize: number): [start: number, end: number] {
  const range = scrollSize - clientSize;
  if (range <= 0) return [0, 0];
  const progress = Math.min(Math.max(offset / range, 0), 1);
  return [quantize(Math.min(1, progress / EASE_ZONE)), quantize(Math.min(1, (1 - progress) / EASE_ZONE))];
}

/** Rounds the depths, so that they rarely change while the element scrolls. */
const quantize = (ramp: number) => Math.round(ramp * 100) / 100;
