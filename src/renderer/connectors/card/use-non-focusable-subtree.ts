/*
 * Sets `tabindex` to -1 on whatever can take focus below an element, repeats this when the subtree
 * changes, and puts the old values back on cleanup.
 */
import { type RefObject, useLayoutEffect } from 'react';

const FOCUSABLE =
  'a[href], button, input, select, textarea, [tabindex], [contenteditable=""], [contenteditable="true"]';

/** Keeps Tab from stopping at anything within an element, also at what is added later. */
export function useNonFocusableSubtree(ref: RefObject<Element | null>, enabled = true) {
  useLayoutEffect(() => {
    const root = ref.current;
    if (!root || !enabled) return;
    /** The `tabindex` that each element had before. */
    const before = new WeakMap<Element, string | null>();
    const strip = () => {
      for (const element of root.querySelectorAll(FOCUSABLE)) {
        if (!before.has(element)) before.set(element, element.getAttribute('tabindex'));
        // The observer also watches `tabindex`, so writing it without this check would set off the
        // observer again and again.
        if (element.getAttribute('tabindex') !== '-1') element.setAttribute('tabindex', '-1');
      }
    };
    strip();
    const changes = new MutationObserver(strip);
    changes.observe(root, { childList: true, subtree: true, attributeFilter: ['tabindex'] });
    return () => {
      changes.disconnect();
      for (const element of root.querySelectorAll('[tabindex]')) {
        const value = before.get(element);
        // Null means that there was no attribute before; undefined means that the element was
        // never changed here, so it stays as it is.
        if (value === null) element.removeAttribute('tabindex');
        else if (value !== undefined) element.setAttribute('tabindex', value);
      }
    };
  }, [ref, enabled]);
}
