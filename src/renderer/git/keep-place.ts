import { scrollParentOf } from '../components/ui/find-in-page/scrolling';

/** Scrolls an element back to its old place in the window, whatever has come or gone above it. */
export function keepPlace(element: Element, oldTop: number) {
  const moved = element.getBoundingClientRect().top - oldTop;
  const scroller = moved === 0 ? null : scrollParentOf(element);
  if (scroller) scroller.scrollTop += moved;
}
