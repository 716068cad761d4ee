import type { RefObject } from 'react';
import { PaneResizer } from '../components/ui/pane-resizer';
import { useStore } from '../store/app-store';
import { useSidebarMaxWidth, useSidebarWidth } from '../store/navigation/columns-slice';
import { LEFT_SIDEBAR_WIDTH_MIN } from '../store/sidebar/left-sidebar-slice';

/** The edge with which the user resizes the sidebar. `containerRef` must begin at the window's left edge. */
export function LeftSidebarResizer({ containerRef }: { containerRef: RefObject<HTMLDivElement | null> }) {
  const width = useSidebarWidth();
  const max = useSidebarMaxWidth();
  const { setLeftSidebarWidth, setLeftSidebarCollapsed, setSidePanelResizing } = useStore.getState();
  return (
    <PaneResizer
      label="Sidebar width"
      row={containerRef}
      edge="left"
      width={width}
      min={LEFT_SIDEBAR_WIDTH_MIN}
      max={max}
      onResize={(px) => setLeftSidebarWidth(Math.min(px, max))}
      onClose={() => setLeftSidebarCollapsed(true)}
      onDraggingChange={setSidePanelResizing}
      className="border-line-faint hover:border-line-strong duration-hover border-l transition-colors"
    />
  );
}
