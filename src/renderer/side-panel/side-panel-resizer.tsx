import type { RefObject } from 'react';
import { usePointerResize } from '../components/ui/use-pointer-resize';
import { useStore } from '../store/app-store';
import { resolveSidePanelWidth, SIDE_PANEL_WIDTH_MIN, sidePanelMaxWidth } from '../store/side-panel/side-panel-width';

interface SidePanelResizerProps {
  /** Ends at the window's right edge. */
  row: RefObject<HTMLDivElement | null>;
  threadId: string;
}

export function SidePanelResizer({ row, threadId }: SidePanelResizerProps) {
  const sidebarWidth = useStore((state) => state.leftSidebarWidth);
  const width = useStore((state) => resolveSidePanelWidth(state.sidePanelWidthFraction, state.leftSidebarWidth));
  const { setSidePanelWidth, setSidePanelOpen, setSidePanelResizing } = useStore.getState();
  const { onPointerDown, onPointerMove, endDrag } = usePointerResize({
    containerRef: row,
    measure: (rect, x) => rect.right - x,
    currentWidth: width,
    onResize: (px) => setSidePanelWidth(threadId, px),
    onClose: () => setSidePanelOpen(threadId, false),
    onDraggingChange: setSidePanelResizing,
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label="Panel width"
      aria-valuenow={width}
      aria-valuemin={SIDE_PANEL_WIDTH_MIN}
      aria-valuemax={sidePanelMaxWidth(sidebarWidth)}
      tabIndex={-1}
      className="absolute inset-0 cursor-col-resize"
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={endDrag}
      onPointerCancel={endDrag}
    />
  );
}
