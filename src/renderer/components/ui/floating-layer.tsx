import type { ComponentProps, MouseEvent } from 'react';
import { createPortal } from 'react-dom';

const PRESSES = ['onPointerDown', 'onMouseDown', 'onClick', 'onDoubleClick', 'onContextMenu'] as const;

/**
 * Draws above the page, as a child of the body. Presses in it don't reach the row, menu or dialog that opened it, but
 * pointer events for entering and leaving do.
 */
export function FloatingLayer(props: ComponentProps<'div'>) {
  const presses = PRESSES.map((name) => [
    name,
    (event: MouseEvent & PointerEvent) => {
      event.stopPropagation();
      props[name]?.(event as never);
    },
  ]);
  return createPortal(<div {...props} {...Object.fromEntries(presses)} />, document.body);
}

/** Whether one element floats above the layer of the other. Layers that were opened later lie above earlier ones. */
export function isAbove(element: Element | null, other: Element | null | undefined): boolean {
  const [upper, lower] = [element, other].map((one) => one?.closest('body > *'));
  return Boolean(upper && lower && lower.compareDocumentPosition(upper) & Node.DOCUMENT_POSITION_FOLLOWING);
}
