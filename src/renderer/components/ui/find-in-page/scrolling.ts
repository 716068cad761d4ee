const SCROLLING = /auto|scroll|overlay/;

/** A text that shows only its beginning has `data-collapsed`, and opens when it is scrolled. */
function isScroller(element: Element) {
  const { overflowX, overflowY } = getComputedStyle(element);
  return (
    ((SCROLLING.test(overflowY) || element.hasAttribute('data-collapsed')) &&
      element.scrollHeight > element.clientHeight) ||
    (SCROLLING.test(overflowX) && element.scrollWidth > element.clientWidth)
  );
}

/** The nearest one around the element, also around the shadow tree that it is in. */
export function scrollParentOf(element: Element): Element | null {
  const parent = parentOf(element);
  return !parent || isScroller(parent) ? parent : scrollParentOf(parent);
}

export function parentOf(node: Node): Element | null {
  if (node instanceof Element && node.assignedSlot) return node.assignedSlot;
  if (node.parentNode instanceof ShadowRoot) return node.parentNode.host;
  return node.parentElement;
}

/** Centres the range in every box that does not show all of it. Answers whether anything had to move. */
export function scrollRangeIntoView(range: Range): boolean {
  const { startContainer: start } = range;
  const origin = start instanceof Element ? start : parentOf(start);
  let hasMoved = false;
  for (
    let scroller = origin && (isScroller(origin) ? origin : scrollParentOf(origin));
    scroller;
    scroller = scrollParentOf(scroller)
  ) {
    const inner = range.getBoundingClientRect();
    const outer = scroller.getBoundingClientRect();
    const { scrollTop, scrollLeft } = scroller;
    if (inner.top < outer.top || inner.bottom > outer.bottom)
      scroller.scrollTop += inner.top - outer.top - (outer.height - inner.height) / 2;
    if (inner.left < outer.left || inner.right > outer.right)
      scroller.scrollLeft += inner.left - outer.left - (outer.width - inner.width) / 2;
    hasMoved ||= scroller.scrollTop !== scrollTop || scroller.scrollLeft !== scrollLeft;
  }
  return hasMoved;
}
