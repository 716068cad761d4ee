import type { ComponentProps } from 'react';
import { createPortal } from 'react-dom';

/**
 * Draws above the page. A press in it is no press outside whatever lies beneath it, nor one on the row, menu or dialog
 * that opened it; the pointer's coming and going does count for these.
 */
export function FloatingLayer(props: ComponentProps<'div'>) {
  return createPortal(
    // biome-ignore lint/a11y/noStaticElementInteractions: it only keeps presses to itself
    // biome-ignore lint/a11y/useKeyWithClickEvents: it only keeps presses to itself
    <div onMouseDown={(event) => event.stopPropagation()} onClick={(event) => event.stopPropagation()} {...props} />,
    document.body,
  );
}
