import type { RefObject } from 'react';
import { PaneResizer } from '../components/ui/pane-resizer';
import { useStore } from '../store/app-store';
import { useSidePanelWidth } from '../store/navigation/columns-slice';
import { SIDE_PANEL_WIDTH_MIN, sidePanelMaxWidth } from '../store/side-panel/side-panel-width';

interface SidePanelResizerProps {
  /** The element whose right edge is the window's. */
  containerRef: RefObject<HTMLDivElement | null>;
  threadId: string;
}

/** The line between conversation and panel, which can be dragged. Its top belongs to the tab bar. */
export function SidePanelResizer({ containerRef, threadId }: SidePanelResizerProps) {
  const width = useSidePanelWidth();
  const max = useStore((state) => sidePanelMaxWidth(state.leftSidebarWidth));
  const { setSidePanelWidth, setSidePanelOpen, setSidePanelResizing } = useStore.getState();
  return (
    <>
      <div className="bg-surface-chrome border-line-faint h-band border-b" />
      <PaneResizer
        label="Panel width"
        row={containerRef}
        edge="right"
        width={width}
        min={SIDE_PANEL_WIDTH_MIN}
        max={max}
        onResize={(px) => setSidePanelWidth(threadId, px)}
        onClose={() => setSidePanelOpen(threadId, false)}
        onDraggingChange={setSidePanelResizing}
      />
    </>
  );
}
