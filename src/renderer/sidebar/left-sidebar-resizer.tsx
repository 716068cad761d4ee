import type { RefObject } from 'react';
import { usePointerResize } from '../components/ui/use-pointer-resize';
import { useStore } from '../store/app-store';
import {
  clampLeftSidebarWidth,
  LEFT_SIDEBAR_WIDTH_MAX,
  LEFT_SIDEBAR_WIDTH_MIN,
} from '../store/sidebar/left-sidebar-slice';

/** `row` begins at the window's left edge. */
export function LeftSidebarResizer({ row }: { row: RefObject<HTMLDivElement | null> }) {
  const width = useStore((state) => clampLeftSidebarWidth(state.leftSidebarWidth));
  const { setLeftSidebarWidth, setLeftSidebarCollapsed, setSidePanelResizing } = useStore.getState();
  const { onPointerDown, onPointerMove, endDrag } = usePointerResize({
    containerRef: row,
    measure: (rect, x) => x - rect.left,
    currentWidth: width,
    onResize: setLeftSidebarWidth,
    onClose: () => setLeftSidebarCollapsed(true),
    onDraggingChange: setSidePanelResizing,
  });
  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule can't be dragged
    <div
      role="separator"
      aria-orientation="vertical"
      aria-label="Sidebar width"
      aria-valuenow={width}
      aria-valuemin={LEFT_SIDEBAR_WIDTH_MIN}
      aria-valuemax={LEFT_SIDEBAR_WIDTH_MAX}
      tabIndex={-1}
      className="border-line-faint hover:border-line-strong absolute inset-0 cursor-col-resize border-l"
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={endDrag}
      onPointerCancel={endDrag}
    />
  );
}
