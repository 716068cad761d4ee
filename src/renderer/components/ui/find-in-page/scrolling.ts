const SCROLLING = /auto|scroll|overlay/;

/** Whether the element can scroll. So can a folded text, which has `data-collapsed` and unfolds when it is scrolled. */
export function isScroller(element: Element) {
  const { overflowX, overflowY } = getComputedStyle(element);
  return (
    ((SCROLLING.test(overflowY) || element.hasAttribute('data-collapsed')) &&
      element.scrollHeight > element.clientHeight) ||
    (SCROLLING.test(overflowX) && element.scrollWidth > element.clientWidth)
  );
}

/** Returns the nearest scrollable element around this one, even outside of its shadow tree. */
export function scrollParentOf(element: Element): Element | null {
  const parent = parentOf(element);
  return !parent || isScroller(parent) ? parent : scrollParentOf(parent);
}

export function parentOf(node: Node): Element | null {
  if (node instanceof Element && node.assignedSlot) return node.assignedSlot;
  if (node.parentNode instanceof ShadowRoot) return node.parentNode.host;
  return node.parentElement;
}

/** Returns the height that a box keeps free for what stays at its top. The element may be in just that. */
function coveredHeight(scroller: Element, element: Element | null): number {
  for (let inner = element; inner && inner !== scroller; inner = parentOf(inner)) {
    if (getComputedStyle(inner).position === 'sticky') return 0;
  }
  return Number.parseFloat(getComputedStyle(scroller).scrollPaddingTop) || 0; // it may be "auto"
}

/** Centres the range in every box that doesn't show all of it. Returns whether anything had to move. */
export function scrollRangeIntoView(range: Range): boolean {
  const { startContainer: start } = range;
  return scrollPlaceIntoView(start instanceof Element ? start : parentOf(start), () => range.getBoundingClientRect());
}

/** Does the same for a place in an element, which may have nothing there yet. */
export function scrollPlaceIntoView(origin: Element | null, measure: () => DOMRect): boolean {
  let hasMoved = false;
  for (
    let scroller = origin && (isScroller(origin) ? origin : scrollParentOf(origin));
    scroller;
    scroller = scrollParentOf(scroller)
  ) {
    const inner = measure();
    const outer = scroller.getBoundingClientRect();
    const top = outer.top + coveredHeight(scroller, origin);
    const { scrollTop, scrollLeft } = scroller;
    if (inner.top < top || inner.bottom > outer.bottom)
      scroller.scrollTop += (inner.top + inner.bottom - top - outer.bottom) / 2;
    if (inner.left < outer.left || inner.right > outer.right)
      scroller.scrollLeft += inner.left - outer.left - (outer.width - inner.width) / 2;
    hasMoved ||= scroller.scrollTop !== scrollTop || scroller.scrollLeft !== scrollLeft;
  }
  return hasMoved;
}
