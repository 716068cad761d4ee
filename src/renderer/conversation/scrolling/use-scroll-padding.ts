import { type RefObject, useRef } from 'react';

/**
 * Returns a function that lets the browser scroll as if the top of the view were covered by the tallest message in view,
 * which may be the next to stay there. Call it whenever the view or its content has moved.
 */
export function useScrollPadding(scroller: RefObject<HTMLElement | null>, lastTurn: RefObject<Element | null>) {
  /** The messages that were in view at the last call. */
  const known = useRef<HTMLElement[]>([]);
  return () => {
    const box = scroller.current;
    if (!box) return;
    const messages = messagesInView(box, lastTurn.current);
    const staysAtTop = (message: Element) => getComputedStyle(message).position === 'sticky'; // in a low view, none does
    const height = Math.max(0, ...messages.filter(staysAtTop).map(({ clientHeight }) => clientHeight));
    box.style.scrollPaddingTop = `${height}px`;
    // The messages themselves are not covered there.
    for (const message of known.current) if (!messages.includes(message)) message.style.scrollMarginTop = '';
    for (const { style } of messages) style.scrollMarginTop = `${-height}px`;
    known.current = messages;
  };
}

/** Returns the messages of the turns in view. Begins at the last turn, near which the view mostly is. */
function messagesInView(box: Element, lastTurn: Element | null): HTMLElement[] {
  const view = box.getBoundingClientRect();
  const messages: HTMLElement[] = [];
  for (let turn = lastTurn; turn; turn = turn.previousElementSibling) {
    const { top } = turn.getBoundingClientRect();
    const first = turn.firstElementChild;
    if (top < view.bottom && first instanceof HTMLElement && first.matches('article')) messages.push(first);
    if (top <= view.top) break;
  }
  return messages;
}
