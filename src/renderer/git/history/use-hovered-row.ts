import { type RefObject, useEffect, useState } from 'react';

const HOVER_DELAY_MS = 500;
const HOVER_CLOSE_MS = 120;

interface Hover {
  row: HTMLElement;
  isCardOpen: boolean;
}

/**
 * Returns which row of a list is highlighted, and whether its card shows. The first card waits until the pointer rests
 * on a row. It then follows the pointer from row to row, until that has left both rows and card for a moment. The
 * keyboard's focus counts as a pointer. Rows carry their commit's id as `data-oid`.
 */
export function useHoveredRow(listRef: RefObject<HTMLElement | null>, cardRef: RefObject<HTMLElement | null>) {
  const [hover, setHover] = useState<Hover | null>(null);
  useEffect(() => {
    let pointer: { clientX: number; clientY: number } | null = null;
    let row: HTMLElement | null = null;
    /** The last row that was pointed at, also while the pointer is on its way to the card. */
    let lit: HTMLElement | null = null;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const rowOf = (target: EventTarget | null) => {
      if (!(target instanceof Element)) return null;
      if (cardRef.current?.contains(target)) return lit;
      return listRef.current?.contains(target) ? target.closest<HTMLElement>('[data-oid]') : null;
    };
    const point = (next: HTMLElement | null) => {
      if (next === row) return;
      row = next;
      clearTimeout(timer);
      if (!next) {
        timer = setTimeout(() => setHover(null), HOVER_CLOSE_MS);
        return;
      }
      lit = next;
      setHover((hover) => ({ row: next, isCardOpen: hover?.isCardOpen ?? false }));
      timer = setTimeout(() => setHover({ row: next, isCardOpen: true }), HOVER_DELAY_MS);
    };

    const listeners = new AbortController();
    const listen = <Type extends keyof WindowEventMap>(type: Type, act: (event: WindowEventMap[Type]) => void) =>
      addEventListener(type, act, { capture: true, passive: true, signal: listeners.signal });
    listen('pointermove', (event) => {
      pointer = event;
      point(rowOf(event.target));
    });
    listen('pointerout', ({ relatedTarget }) => {
      if (!relatedTarget) point(null); // the pointer has left the window
    });
    listen('scroll', () => {
      if (pointer) point(rowOf(document.elementFromPoint(pointer.clientX, pointer.clientY)));
    });
    listen('pointerdown', ({ target }) => {
      if (cardRef.current?.contains(target as Node)) return;
      if (row) clearTimeout(timer); // without a row, the timer is about to end the hover
      setHover((hover) => hover && { ...hover, isCardOpen: false });
    });
    listen('focusin', ({ target }) => {
      if (!(target as Element).matches(':focus-visible')) return;
      pointer = null; // rows that the focus scrolls under the pointer don't count
      point(rowOf(target));
    });
    listen('focusout', ({ target }) => {
      if (target === row) point(null);
    });
    return () => {
      listeners.abort();
      clearTimeout(timer);
    };
  }, [listRef, cardRef]);
  return hover;
}
