import { type RefObject, useLayoutEffect } from 'react';
import { scrollParentOf } from '../../components/ui/find-in-page/scrolling';
import type { EditorSession } from '../../store/files/editing/editor-session';

/** Returns what lets the person go on in another text area that shows the same text, where they are in this one. */
export function takeCaret(from: HTMLTextAreaElement): (to: HTMLTextAreaElement) => void {
  const { selectionStart, selectionEnd, selectionDirection } = from;
  const { scrollTop = 0, scrollLeft = 0 } = scrollParentOf(from) ?? {};
  return (to) => {
    to.focus({ preventScroll: true });
    to.setSelectionRange(selectionStart, selectionEnd, selectionDirection);
    scrollParentOf(to)?.scrollTo({ top: scrollTop, left: scrollLeft, behavior: 'instant' });
  };
}

/** The caret of an editor that is being removed, known only until that has been drawn. */
let left: { session: EditorSession; goOn: (to: HTMLTextAreaElement) => void } | null = null;

/**
 * Lets people type on without looking up when an editor in `place` gives way to another one of the same session, as it
 * does when its file gets another name.
 */
export function usePassedCaret(place: RefObject<HTMLElement | null>, session: EditorSession) {
  useLayoutEffect(() => {
    const { current: element } = place;
    const area = element?.querySelector('textarea');
    if (area && left?.session === session) left.goOn(area);
    return () => {
      const { activeElement: focused } = document;
      if (!(focused instanceof HTMLTextAreaElement && element?.contains(focused))) return;
      left = { session, goOn: takeCaret(focused) };
      queueMicrotask(() => {
        left = null;
      });
    };
  }, [place, session]);
}
