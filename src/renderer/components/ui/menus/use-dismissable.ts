import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useWindowKeys } from '../../../keys/use-window-keys';
import { isAbove } from '../floating-layer';
import { giveFocusBack, moveFocusWithin } from '../move-focus';

type ElementRef = RefObject<Element | null>;
type ElementRefs = ElementRef | readonly ElementRef[];

/** Closes on a press outside the given elements and on Escape. The element that floats comes last. */
export function useDismissable(refs: ElementRefs, close: () => void, enabled = true) {
  useOutsideClick(refs, close, enabled);
  useEscapeClose(close, enabled, refs);
}

/**
 * Presses on what was opened above the last of the elements do not count, nor those that an element of the page keeps to
 * itself (`stopPropagation` of its mouse-down).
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
    const { body } = document; // floating layers let no press go further up
    body.addEventListener('mousedown', listener);
    return () => body.removeEventListener('mousedown', listener);
  }, [enabled]);
}

/** With elements given, Tab enters them and stays there, and the focus goes back to where it was in the end. */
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

  const getElements = useEffectEvent(() => elementsOf(refs));
  useLayoutEffect(() => {
    if (!enabled) return;
    const elements = getElements();
    const opened = elements.at(-1) ?? null;
    const focused = document.activeElement;
    const before = opened?.contains(focused) ? elements[0] : focused; // a field in it may have taken the focus already
    return () => giveFocusBack(opened, before);
  }, [enabled]);
}

const elementsOf = (refs: ElementRefs) =>
  ('current' in refs ? [refs] : refs).flatMap(({ current }) => (current ? [current] : []));
