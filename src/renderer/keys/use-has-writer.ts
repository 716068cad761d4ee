import { type RefObject, useSyncExternalStore } from 'react';

/**
 * Returns whether somebody writes in a field within the element. The field then has to stay: people type on without
 * looking up, and their keys would act on something else. Always false unless `isAsked`.
 */
export function useHasWriter(element: RefObject<HTMLElement | null>, isAsked: boolean): boolean {
  return useSyncExternalStore(onFocusMoved, () => isAsked && hasWriter(element.current));
}

function hasWriter(element: HTMLElement | null): boolean {
  const { activeElement: focused } = document;
  return Boolean(element?.contains(focused) && focused?.matches('textarea, input:not([type=checkbox])'));
}

/** Calls the listener once the focus has moved and the click that moved it has ended: what is clicked must not move. */
export function onFocusMoved(listener: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  const tell = () => void setTimeout(listener);
  const onFocusOut = () => {
    if (!document.documentElement.matches(':active')) return tell();
    for (const end of ['pointerup', 'pointercancel']) addEventListener(end, tell, { once: true, signal });
  };
  document.addEventListener('focusout', onFocusOut, { signal });
  return () => listening.abort();
}
