import type { KeyboardEvent } from 'react';

// Each row has a button that opens it. Its attribute `data-task` holds the task's id.

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Moves the focus by the arrow keys to the row above or below. */
export function moveToRow(event: KeyboardEvent<HTMLElement>) {
  const step = STEPS[event.key];
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-task]')];
  const at = rows.indexOf(event.target as HTMLElement);
  if (step === undefined || at < 0) return;
  event.preventDefault();
  rows[at + step]?.focus();
}

/** Moves the focus to the next row before this one disappears, if the user works with the keyboard. */
export function passFocusOn(part: Element) {
  if (!document.activeElement?.matches('button:focus-visible')) return;
  const row = part.closest('li');
  const next = row?.nextElementSibling ?? row?.previousElementSibling;
  next?.querySelector<HTMLElement>('[data-task]')?.focus();
}
