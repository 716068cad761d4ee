import type { ComponentProps } from 'react';
import { isSecondHalf } from '../clicks/double-clicks';
import { FloatingLayer } from '../floating-layer';

interface MenuOverlayProps extends ComponentProps<'div'> {
  close(): void;
}

/** Covers the page below an open menu. A click outside of the menu therefore only closes it. */
export const MenuOverlay = ({ close, ...props }: MenuOverlayProps) => (
  <FloatingLayer
    {...props}
    data-only-closes=""
    className="z-popover-overlay fixed inset-0"
    onClick={(event) => isSecondHalf(event) || close()} // a double click on the menu's button leaves it open
    onContextMenu={() => close()}
  />
);
