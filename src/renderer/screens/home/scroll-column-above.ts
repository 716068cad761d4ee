import type { WheelEvent } from 'react';

/**
 * Over the composer, too, the wheel scrolls what ends there: of two columns, the one above the pointer. A long draft and
 * whatever else scrolls there has it first.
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
  // Only one of the two scrolls.
  for (const box of [page, column]) box?.scrollBy({ top: deltaY });
}
