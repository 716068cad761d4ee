import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { isAbove } from '../floating-layer';
import { moveFocusWithin } from '../move-focus';

type ElementRef = RefObject<Element | null>;
type ElementRefs = ElementRef | readonly ElementRef[];

/** Closes something on a press outside of the given elements, and on Escape. The floating element comes last in `refs`. */
export function useDismissable(refs: ElementRefs, close: () => void) {
  useOutsideClick(refs, close);
  useEscapeClose(refs, close);
}

/**
 * Calls `close` on a press outside of the elements. Presses on layers that were opened above the last element don't
 * count, nor presses whose mouse-down event was stopped from bubbling.
 */
function useOutsideClick(refs: ElementRefs, close: () => void) {
  const onPress = useEffectEvent(({ target }: MouseEvent) => {
    const pressed = target as Element;
    const elements = elementsOf(refs);
    if (!elements.some((element) => element.contains(pressed)) && !isAbove(pressed, elements.at(-1))) close();
  });
  useEffect(() => {
    const listener = (event: MouseEvent) => onPress(event);
    const { body } = document; // presses in floating layers don't bubble farther
    body.addEventListener('mousedown', listener);
    return () => body.removeEventListener('mousedown', listener);
  }, []);
}

/** Calls `close` on Escape. Tab enters the elements and stays there. */
export function useEscapeClose(refs: ElementRefs, close: () => void, enabled = true) {
  useWindowKeys(
    'menu',
    (event) => {
      if (event.key === 'Escape') close();
      else if (event.key === 'Tab' && !event.ctrlKey) moveFocusWithin(elementsOf(refs), event.shiftKey);
      else return false;
      return true;
    },
    { enabled, contains: (element) => elementsOf(refs).some((own) => own.contains(element)) },
  );
}

const elementsOf = (refs: ElementRefs) =>
  ('current' in refs ? [refs] : refs).flatMap(({ current }) => (current ? [current] : []));
