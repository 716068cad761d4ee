import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { isAbove } from '../floating-layer';
import { moveFocusWithin } from '../move-focus';

type ElementRef = RefObject<Element | null>;
type ElementRefs = ElementRef | readonly ElementRef[];

/** Closes something on a press outside of the given elements, and on Escape. The floating element comes last in `refs`. */
export function useDismissable(refs: ElementRefs, close: () => void, enabled = true) {
  useOutsideClick(refs, close, enabled);
  useEscapeClose(close, enabled, refs);
}

/**
 * Calls `close` on a press outside of the elements. Presses on layers that were opened above the last element don't
 * count, nor presses whose mouse-down event was stopped from bubbling.
 */
export function useOutsideClick(refs: ElementRefs, close: () => void, enabled: boolean) {
  const onPress = useEffectEvent(({ target }: MouseEvent) => {
    const pressed = target as Element;
    const elements = elementsOf(refs);
    if (!elements.some((element) => element.contains(pressed)) && !isAbove(pressed, elements.at(-1))) close();
  });
  useEffect(() => {
    if (!enabled) return;
    const listener = (event: MouseEvent) => onPress(event);
    const { body } = document; // presses in floating layers don't bubble farther
    body.addEventListener('mousedown', listener);
    return () => body.removeEventListener('mousedown', listener);
  }, [enabled]);
}

/** Calls `close` on Escape. If elements are given, Tab enters them and stays there. */
export function useEscapeClose(close: () => void, enabled: boolean, refs: ElementRefs = []) {
  useWindowKeys(
    'menu',
    (event) => {
      const elements = elementsOf(refs);
      if (event.key === 'Escape') close();
      else if (event.key === 'Tab' && elements.length > 0 && !event.ctrlKey) moveFocusWithin(elements, event.shiftKey);
      else return false;
      return true;
    },
    { enabled, contains: (element) => elementsOf(refs).some((own) => own.contains(element)) },
  );
}

const elementsOf = (refs: ElementRefs) =>
  ('current' in refs ? [refs] : refs).flatMap(({ current }) => (current ? [current] : []));
