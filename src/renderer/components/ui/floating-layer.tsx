import { type ComponentProps, type MouseEvent, type RefObject, useLayoutEffect } from 'react';
import { createPortal } from 'react-dom';

const PRESSES = ['onPointerDown', 'onMouseDown', 'onClick', 'onDoubleClick', 'onContextMenu'] as const;

interface FloatingLayerProps extends ComponentProps<'div'> {
  /** What may take the focus. When the layer closes, the focus goes back to what had it before. */
  focusBorrower?: RefObject<Element | null>;
}

/**
 * Draws above the page, as a child of the body. Presses in it don't reach the row, menu or dialog that opened it, but
 * pointer events for entering and leaving do.
 */
export function FloatingLayer({ focusBorrower, ...props }: FloatingLayerProps) {
  const presses = PRESSES.map((name) => [
    name,
    (event: MouseEvent & PointerEvent) => {
      event.stopPropagation();
      props[name]?.(event as never);
    },
  ]);
  return (
    <>
      {focusBorrower && <BorrowedFocus borrower={focusBorrower} />}
      {createPortal(<div {...props} {...Object.fromEntries(presses)} />, document.body)}
    </>
  );
}

/**
 * Stands before the layer. Its effect begins once a menu that opened the layer has given the focus back, but before a
 * field in the layer takes it, and ends while the layer is still there.
 */
function BorrowedFocus({ borrower }: { borrower: RefObject<Element | null> }) {
  useLayoutEffect(() => {
    const before = document.activeElement;
    return () => giveFocusBack(borrower.current, before);
  }, [borrower]);
  return null;
}

/** Whether one element floats above the layer of the other. Layers that were opened later lie above earlier ones. */
export function isAbove(element: Element | null, other: Element | null | undefined): boolean {
  const [upper, lower] = [element, other].map((one) => one?.closest('body > *'));
  return Boolean(upper && lower && lower.compareDocumentPosition(upper) & Node.DOCUMENT_POSITION_FOLLOWING);
}

/** Gives the focus back from something that took it and is about to close, unless the focus has already moved elsewhere. */
export function giveFocusBack(from: Element | null, to: Element | null | undefined) {
  const focused = document.activeElement;
  if (!(to instanceof HTMLElement) || !focused) return;
  // The focus may be in a menu of `from`, which closes with it. A dialog above keeps the focus.
  const isInItsMenus = isAbove(focused, from) && !focused.closest('[role=dialog]');
  if (focused === document.body || from?.contains(focused) || isInItsMenus) to.focus({ preventScroll: true });
}
