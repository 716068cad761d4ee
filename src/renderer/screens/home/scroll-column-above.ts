import type { WheelEvent } from 'react';

/**
 * Lets the wheel scroll Home while the pointer is on the composer. Of two columns, the one above the pointer scrolls.
 * Inside the composer, a long draft and other scrollable parts come first.
 */
export function scrollColumnAbove(
  { target, currentTarget, clientX, deltaY, ctrlKey }: WheelEvent,
  page: Element | null,
) {
  // Menus that the composer opened lie outside of it.
  if (!page || ctrlKey || !(target instanceof Element) || !currentTarget.contains(target)) return;
  for (let box: Element | null = target; box && box !== currentTarget; box = box.parentElement) {
    if (box.scrollHeight > box.clientHeight && /auto|scroll/.test(getComputedStyle(box).overflowY)) return;
  }
  const columns = [...page.children];
  const column = columns.find((column) => clientX < column.getBoundingClientRect().right) ?? columns.at(-1);
  // Only one of these two can scroll, depending on the width.
  for (const box of [page, column]) box?.scrollBy({ top: deltaY });
}
