import type { KeyboardEvent } from 'react';

// The button of a row, which opens it, says in `data-task` whose it is.

const STEPS: Readonly<Record<string, number>> = { ArrowUp: -1, ArrowDown: 1 };

/** Arrow keys go from the row that has the focus to those beside it. */
export function moveToRow(event: KeyboardEvent<HTMLElement>) {
  const step = STEPS[event.key];
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('[data-task]')];
  const at = rows.indexOf(event.target as HTMLElement);
  if (step === undefined || at < 0) return;
  event.preventDefault();
  rows[at + step]?.focus();
}

/** For a row that is about to go: whoever works with keys, there or in its menu, is at the next one then. */
export function passFocusOn(part: Element) {
  if (!document.activeElement?.matches('button:focus-visible')) return;
  const row = part.closest('li');
  const next = row?.nextElementSibling ?? row?.previousElementSibling;
  next?.querySelector<HTMLElement>('[data-task]')?.focus();
}
