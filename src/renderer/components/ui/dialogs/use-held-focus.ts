import { type RefObject, useLayoutEffect, useRef } from 'react';
import { isAbove } from '../floating-layer';

/** Gives a dialog the focus, unless a field of its content has it, and keeps it there, whatever asks for it beneath. */
export function useHeldFocus(card: RefObject<HTMLElement | null>) {
  /** The element that had the focus when the effect last ended. In strict mode, effects end and start again. */
  const own = useRef<HTMLElement>(null);
  useLayoutEffect(() => {
    const taker = own.current ?? card.current;
    if (!card.current?.contains(document.activeElement)) taker?.focus({ preventScroll: true });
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
    };
  }, [card]);
}
