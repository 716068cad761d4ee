import { createLocator, type Match } from './match-place';
import { isScroller, parentOf } from './scrolling';

/** Nobody can read a text of this width or height. Texts for screen readers take up one pixel. */
const UNREADABLE_PX = 1;

type Place = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;

/** An element that shows only a part of its content. */
interface Frame {
  /** The part of the element that can come into view. */
  view: Place;
  /** Whether scrolling brings all of its content there. */
  scrolls: boolean;
}

/**
 * Returns what tells whether a match stays out of view wherever people scroll to, like the end of a title that is too long
 * for its place. It holds until something on the page moves.
 */
export function createCutOffTest(): (match: Match) => boolean {
  const locate = createLocator();
  const range = new Range(); // a single one, since each of them slows changes of the page
  const frames = new Map<Element, Frame | null>();
  const frameAround = (element: Element | null): Frame | null => {
    if (!element) return null;
    const known = frames.get(element);
    if (known !== undefined) return known;
    const style = getComputedStyle(element);
    const outer = style.position === 'fixed' ? null : frameAround(parentOf(element));
    const scrolls = isScroller(element);
    const frame = scrolls || cutsOff(element, style) ? { view: viewIn(outer, boxOf(element, style)), scrolls } : outer;
    frames.set(element, frame);
    return frame;
  };
  return (match) => {
    const { startContainer: start } = match;
    const frame = frameAround(start instanceof Text ? parentOf(start) : start.element);
    if (!frame) return false;
    const place = start instanceof Text && !frame.scrolls ? locate(match) : null;
    if (!place) return isUnreadable(frame.view);
    range.setStart(place.startContainer, place.startOffset);
    range.setEnd(place.endContainer, place.endOffset);
    return isUnreadable(viewIn(frame, range.getBoundingClientRect()));
  };
}

function viewIn(frame: Frame | null, place: Place): Place {
  if (!frame || (frame.scrolls && !isUnreadable(frame.view))) return place;
  const { view } = frame;
  return {
    left: Math.max(view.left, place.left),
    top: Math.max(view.top, place.top),
    right: Math.min(view.right, place.right),
    bottom: Math.min(view.bottom, place.bottom),
  };
}

const isUnreadable = ({ left, top, right, bottom }: Place) =>
  right - left <= UNREADABLE_PX || bottom - top <= UNREADABLE_PX;

const cutsOff = (element: Element, { overflowX, overflowY }: CSSStyleDeclaration) =>
  (overflowX !== 'visible' && element.scrollWidth > element.clientWidth) ||
  (overflowY !== 'visible' && element.scrollHeight > element.clientHeight);

/** Returns where the element lets its content show. To a side that it doesn't cut off, that is everywhere. */
function boxOf(element: Element, { overflowX, overflowY }: CSSStyleDeclaration): Place {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  return {
    left: overflowX === 'visible' ? -Infinity : left,
    top: overflowY === 'visible' ? -Infinity : top,
    right: overflowX === 'visible' ? Infinity : right,
    bottom: overflowY === 'visible' ? Infinity : bottom,
  };
}
