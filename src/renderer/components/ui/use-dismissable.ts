import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { useWindowKeys } from '../../keys/use-window-keys';
import { giveFocusBack, moveFocusWithin } from './tab-ring';

type ElementRef = RefObject<Element | null>;
type ElementRefs = ElementRef | readonly ElementRef[];

/** Closes on a press outside the given elements and on Escape. The element that floats comes last. */
export function useDismissable(refs: ElementRefs, close: () => void, enabled = true) {
  useOutsideClick(refs, close, enabled);
  useEscapeClose(close, enabled, refs);
}

/** A press that an element under the pointer keeps to itself (`stopPropagation` of its mouse-down) does not count. */
export function useOutsideClick(refs: ElementRefs, close: () => void, enabled: boolean) {
  const onPress = useEffectEvent(({ target }: MouseEvent) => {
    if (!elementsOf(refs).some((element) => element.contains(target as Node))) close();
  });
  useEffect(() => {
    if (!enabled) return;
    const listener = (event: MouseEvent) => onPress(event);
    document.addEventListener('mousedown', listener);
    return () => document.removeEventListener('mousedown', listener);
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

  const getOpened = useEffectEvent(() => elementsOf(refs).at(-1) ?? null);
  useLayoutEffect(() => {
    if (!enabled) return;
    const [opened, before] = [getOpened(), document.activeElement];
    return () => giveFocusBack(opened, before);
  }, [enabled]);
}

const elementsOf = (refs: ElementRefs) =>
  ('current' in refs ? [refs] : refs).flatMap(({ current }) => (current ? [current] : []));
