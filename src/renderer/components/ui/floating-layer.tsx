import { type ComponentProps, type MouseEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { SETTLE_MS } from '../../keys/settled';

const PRESSES = ['onPointerDown', 'onMouseDown', 'onClick', 'onDoubleClick', 'onContextMenu'] as const;

/**
 * Draws above the page, as a child of the body. Presses in it don't reach the row, menu or dialog that opened it, but
 * pointer events for entering and leaving do. A double click that closes it doesn't reach what lies beneath.
 */
export function FloatingLayer(props: ComponentProps<'div'>) {
  const press = useRef<MouseEvent>(null);
  useLayoutEffect(() => () => cover(press.current), []);
  const presses = PRESSES.map((name) => [
    name,
    (event: MouseEvent & PointerEvent) => {
      event.stopPropagation();
      press.current = event;
      props[name]?.(event as never);
    },
  ]);
  return createPortal(<div {...props} {...Object.fromEntries(presses)} />, document.body);
}

/** Takes what follows a press in the same place, for as long as that may be the second half of a double click. */
function cover(press: MouseEvent | null) {
  if (!press) return;
  const patch = document.createElement('div');
  patch.className = 'z-popover-overlay fixed -top-2 -left-2 size-4';
  patch.style.translate = `${press.clientX}px ${press.clientY}px`;
  patch.onmousedown = () => false; // the focus stays where it is
  document.body.append(patch);
  setTimeout(() => patch.remove(), SETTLE_MS);
}

/** Whether one element floats above the layer of the other. Layers that were opened later lie above earlier ones. */
export function isAbove(element: Element, other: Element | null | undefined): boolean {
  const [upper, lower] = [element, other].map((one) => one?.closest('body > *'));
  return Boolean(upper && lower && lower.compareDocumentPosition(upper) & Node.DOCUMENT_POSITION_FOLLOWING);
}
