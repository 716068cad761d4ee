import { isAbove } from './floating-layer';

const TABBABLE = 'a[href], button, input, select, textarea, [tabindex], [contenteditable]:not([contenteditable=false])';

/**
 * Moves the focus like the Tab key, but in a circle within the given elements, or within a layer above them if it is
 * there. From outside, the focus enters the last element, which is the one that was opened.
 */
export function moveFocusWithin(elements: readonly Element[], backwards: boolean) {
  const opened = elements.at(-1);
  const focused = document.activeElement as HTMLElement;
  const above = isAbove(focused, opened) && focused.closest('body > *');
  const stops = (above ? [above] : elements).flatMap(tabStopsOf);
  const at = stops.indexOf(focused);
  const first = stops.findIndex((stop) => opened?.contains(stop));
  const next = at < 0 && !backwards ? first : (Math.max(at, 0) + (backwards ? -1 : 1) + stops.length) % stops.length;
  const stop = stops[next];
  stop?.focus();
  if (stop instanceof HTMLInputElement) stop.select();
}

function tabStopsOf(element: Element): HTMLElement[] {
  return [element, ...element.querySelectorAll(TABBABLE)].filter(
    (stop): stop is HTMLElement =>
      stop instanceof HTMLElement &&
      stop.matches(TABBABLE) &&
      stop.tabIndex >= 0 &&
      !stop.matches(':disabled, [inert], [inert] *') &&
      stop.checkVisibility({ visibilityProperty: true }),
  );
}
