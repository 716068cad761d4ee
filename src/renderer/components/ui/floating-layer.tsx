import { type ComponentProps, type MouseEvent, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { SETTLE_MS } from '../../keys/settled';

const PRESSES = ['onPointerDown', 'onMouseDown', 'onClick', 'onDoubleClick', 'onContextMenu'] as const;

/**
 * Draws above the page, as a child of the body. Presses in it don't reach the row, menu or dialog that opened it, but
 * pointer events for entering and leaving do. A double click on something in it that closes it doesn't reach what lies
 * beneath.
 */
export function FloatingLayer(props: ComponentProps<'div'>) {
  const click = useRef<MouseEvent>(null);
  useLayoutEffect(() => () => cover(click.current), []);
  const presses = PRESSES.map((name) => [
    name,
    (event: MouseEvent & PointerEvent) => {
      event.stopPropagation();
      props[name]?.(event as never);
    },
  ]);
  const onClickCapture = (event: MouseEvent) => {
    if (event.target !== event.currentTarget) click.current = event; // beside a menu, the next click is meant for the page
  };
  return createPortal(
    <div {...props} {...Object.fromEntries(presses)} onClickCapture={onClickCapture} />,
    document.body,
  );
}

/** Takes the next click in the same place, for as long as it may be the second half of a double click. */
function cover(click: MouseEvent | null) {
  if (!click) return;
  const patch = document.createElement('div');
  patch.className = 'z-popover-overlay fixed -top-2 -left-2 size-4';
  patch.style.translate = `${click.clientX}px ${click.clientY}px`;
  patch.onmousedown = () => false; // the focus stays where it is
  patch.onclick = patch.onwheel = () => patch.remove();
  document.body.append(patch);
  setTimeout(() => patch.remove(), SETTLE_MS);
}

/** Whether one element floats above the layer of the other. Layers that were opened later lie above earlier ones. */
export function isAbove(element: Element, other: Element | null | undefined): boolean {
  const [upper, lower] = [element, other].map((one) => one?.closest('body > *'));
  return Boolean(upper && lower && lower.compareDocumentPosition(upper) & Node.DOCUMENT_POSITION_FOLLOWING);
}
