import { type RefObject, useEffect, useState } from 'react';

const HOVER_DELAY_MS = 500;
const HOVER_CLOSE_MS = 120;

interface Hover {
  row: HTMLElement;
  isCardOpen: boolean;
}

/**
 * Which row of a list is lit, and whether its card shows. The first card waits until the pointer rests on a row; then it
 * goes along from row to row, until the pointer has been on neither row nor card for a moment. The keyboard's focus
 * counts as a pointer. Rows carry their commit's id as `data-oid`.
 */
export function useHoverCard(listRef: RefObject<HTMLElement | null>, cardRef: RefObject<HTMLElement | null>) {
  const [hover, setHover] = useState<Hover | null>(null);
  useEffect(() => {
    const { current: list } = listRef;
    if (!list) return;
    let pointer: { clientX: number; clientY: number } | null = null;
    let row: HTMLElement | null = null;
    /** Stays for a moment when `row` is none any more. */
    let lit: HTMLElement | null = null;
    let timer: ReturnType<typeof setTimeout> | undefined;

    const light = (next: HTMLElement | null) => {
      if (next === row) return; // the pointer rests, while something scrolls
      row = next;
      clearTimeout(timer);
      if (next) {
        lit = next;
        setHover((hover) => ({ row: next, isCardOpen: hover?.isCardOpen ?? false }));
        timer = setTimeout(() => setHover({ row: next, isCardOpen: true }), HOVER_DELAY_MS);
      } else {
        timer = setTimeout(() => setHover(null), HOVER_CLOSE_MS);
      }
    };
    const rowOf = (target: EventTarget | null) => {
      if (!(target instanceof Element)) return null;
      if (cardRef.current?.contains(target)) return lit;
      return list.contains(target) ? target.closest<HTMLElement>('[data-oid]') : null;
    };

    const events = new AbortController();
    const options = { signal: events.signal, capture: true, passive: true };
    addEventListener(
      'pointermove',
      (event) => {
        pointer = event;
        light(rowOf(event.target));
      },
      options,
    );
    document.documentElement.addEventListener('pointerleave', () => light(null), { signal: events.signal });
    addEventListener(
      'scroll',
      () => {
        if (pointer) light(rowOf(document.elementFromPoint(pointer.clientX, pointer.clientY)));
      },
      options,
    );
    list.addEventListener(
      'pointerdown',
      () => {
        clearTimeout(timer);
        setHover((hover) => hover && { ...hover, isCardOpen: false });
      },
      options,
    );
    list.addEventListener(
      'focusin',
      ({ target }) => {
        if (!(target as Element).matches(':focus-visible')) return;
        pointer = null; // what the focus scrolls under it doesn't count
        light(rowOf(target));
      },
      options,
    );
    list.addEventListener('focusout', ({ target }) => target === row && light(null), options);
    return () => {
      events.abort();
      clearTimeout(timer);
    };
  }, [listRef, cardRef]);
  return hover;
}
