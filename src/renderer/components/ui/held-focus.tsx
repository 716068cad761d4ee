import { type RefObject, useLayoutEffect } from 'react';
import { giveFocusBack } from './tab-ring';

/**
 * A dialog has the focus while it is open, whatever asks for it beneath, and gives it back in the end. As the first
 * child this learns who had it before a field of the content takes it.
 */
export function HeldFocus({ card }: { card: RefObject<HTMLDivElement | null> }) {
  useLayoutEffect(() => {
    const before = document.activeElement;
    const hold = ({ target }: FocusEvent) => {
      const place = card.current?.compareDocumentPosition(target as Node) ?? 0;
      // What was opened above a dialog follows it in the document.
      if (place & Node.DOCUMENT_POSITION_PRECEDING && !(place & Node.DOCUMENT_POSITION_CONTAINS)) card.current?.focus();
    };
    document.addEventListener('focusin', hold);
    return () => {
      document.removeEventListener('focusin', hold);
      giveFocusBack(card.current, before);
    };
  }, [card]);
  return null;
}
