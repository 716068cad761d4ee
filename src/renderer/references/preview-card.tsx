import { autoUpdate, flip, offset, type Placement, shift, useFloating } from '@floating-ui/react';
import { type ReactNode, type RefObject, useLayoutEffect } from 'react';
import { FloatingLayer } from '../components/ui/floating-layer';

const GAP = 6;
const MARGIN = 8;

interface PreviewCardProps {
  anchor: RefObject<HTMLElement | null>;
  placement: Placement;
  /** In pixels. */
  width: number;
  /** Appears without a fade, since it replaces another preview. */
  isHandover?: boolean;
  children: ReactNode;
}

/** Describes a cited thing while the pointer is on it. Presses go through to what lies beneath. */
export function PreviewCard({ anchor, placement, width, isHandover = false, children }: PreviewCardProps) {
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement,
    middleware: [offset(GAP), flip({ padding: MARGIN, crossAxis: false }), shift({ padding: MARGIN })],
    whileElementsMounted: autoUpdate,
  });
  useLayoutEffect(() => refs.setReference(anchor.current), [refs, anchor]);
  return (
    <FloatingLayer ref={refs.setFloating} style={floatingStyles} className="z-preview pointer-events-none">
      <div
        role="tooltip"
        style={{ width }}
        className={`rounded-menu border-line bg-popover-bg text-normal text-primary shadow-popover max-w-[calc(100vw-16px)] border p-3 wrap-anywhere ${isHandover ? '' : 'duration-hover transition-opacity starting:opacity-0'}`}
      >
        {children}
      </div>
    </FloatingLayer>
  );
}
