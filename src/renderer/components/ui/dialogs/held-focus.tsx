import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { isAbove } from '../floating-layer';
import { giveFocusBack } from '../move-focus';

/**
 * Keeps the focus in a dialog while it is open, whatever asks for it beneath, and gives it back at the end. Must be the
 * dialog's first child, to learn what had the focus before a field of the content takes it.
 */
export function HeldFocus({ card }: { card: RefObject<HTMLDivElement | null> }) {
  /** The element that had the focus when the effect last ended. In strict mode, effects end and start again. */
  const own = useRef<HTMLElement>(null);
  /** A copy of the card's reference, which is already empty when the dialog closes. */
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
      // If the focus was in a field, it returns there.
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
