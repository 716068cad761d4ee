import { type FocusEvent, type KeyboardEvent, type RefObject, useLayoutEffect, useRef } from 'react';
import { useStore } from '../../store/app-store';

interface FocusedButton {
  id: string;
  name: string | null;
  /** The place of the button's row in the list. */
  place: number;
  /** The user has pressed the button. */
  isPressed: boolean;
}

/**
 * Moves the focus when its button goes with the row. If the user's own press removed the row, the same button of the
 * nearest row gets the focus. Else the user may be about to press, so it goes to the nearest drag handle, where a press
 * does nothing. If no row is left, the composer gets it.
 */
export function useTrayFocus(list: RefObject<HTMLElement | null>) {
  const latest = useRef<FocusedButton>(null);
  const rows = () => [...(list.current?.querySelectorAll<HTMLElement>('[data-message]') ?? [])];

  useLayoutEffect(() => {
    if (!latest.current) return;
    const { id, name, place, isPressed } = latest.current;
    const all = rows();
    if (document.activeElement !== document.body) {
      latest.current.place = all.findIndex(({ dataset }) => dataset.message === id);
      return;
    }
    latest.current = null;
    const near = [...all.slice(place), ...all.slice(0, place).reverse()];
    const find = (selector: string) =>
      near.map((row) => row.querySelector<HTMLElement>(selector)).find((button) => button !== null);
    const own = all.find(({ dataset }) => dataset.message === id);
    const redrawn = own?.querySelector<HTMLElement>(`[aria-label="${name}"]`); // a row that was locked has new buttons
    if (redrawn) return redrawn.focus();
    const next = find(`[aria-label="${isPressed ? name : 'Reorder'}"]`) ?? find('button');
    if (next) next.focus();
    else useStore.getState().requestChatComposerFocus();
  });

  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      const row = target.closest<HTMLElement>('[data-message]');
      if (!row?.dataset.message) return;
      const place = rows().indexOf(row);
      latest.current = { id: row.dataset.message, name: target.ariaLabel, place, isPressed: false };
    },
    onBlur() {
      if (document.hasFocus()) latest.current = null;
    },
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'Enter' && event.key !== ' ') return;
      if (event.repeat)
        event.preventDefault(); // a held key acts on one message only
      else if (latest.current) latest.current.isPressed = true;
    },
  };
}
