import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isAbove } from '../floating-layer';
import { giveFocusBack } from '../move-focus';

/**
 * A dialog has the focus while it is open, whatever asks for it beneath, and gives it back in the end. As the first
 * child this learns who had it before a field of the content takes it.
 */
export function HeldFocus({ card }: { card: RefObject<HTMLDivElement | null> }) {
  /** Effects may end and start again while the dialog stays, as strict mode makes them. */
  const own = useRef<HTMLElement>(null);
  /** The card's own reference is gone by the time that a dialog closes around this. */
  const held = useRef<HTMLDivElement>(null);
  useEffect(() => {
    held.current = card.current;
  }, [card]);
  useLayoutEffect(() => {
    const before = document.activeElement;
    own.current?.focus();
    const hold = ({ target, relatedTarget: field }: FocusEvent) => {
      if (!card.current || !isAbove(card.current, target as Element)) return;
      card.current.focus();
      // Whoever is typing goes on in the same place.
      if (field instanceof HTMLElement && !isAbove(card.current, field)) field.focus();
    };
    document.addEventListener('focusin', hold);
    return () => {
      document.removeEventListener('focusin', hold);
      own.current = document.activeElement as HTMLElement;
      giveFocusBack(held.current, before);
    };
  }, [card]);
  return null;
}
