import type { CSSProperties, RefObject } from 'react';
import { useJustChanged } from '../components/ui/motion/use-just-changed';
import { useStore } from '../store/app-store';
import {
  useIsPanelShown,
  useIsSidebarShown,
  useSidebarWidth,
  useSidePanelWidth,
} from '../store/navigation/columns-slice';
import { COLLAPSED_LEFT_WIDTH_PX } from '../store/sidebar/left-sidebar-slice';
import { SidePanelBody } from './side-panel-body';
import { SidePanelResizer } from './side-panel-resizer';
import { SidePanelTabBar } from './side-panel-tab-bar';
import { useSidePanelKeys } from './use-side-panel-keys';

interface SidePanelSeatProps {
  row: RefObject<HTMLDivElement | null>;
  threadId: string;
}

/** A little longer than the panel's animations. */
const SETTLE_MS = 400;

/** The room that notices need in the corner of the window. */
const ROOM_FOR_NOTICES_PX = 376;

const WIDTH_MOVES = 'duration-layout ease-layout transition-[width] motion-reduce:transition-none';
const FOLLOWS_SIDEBAR = 'duration-layout ease-layout transition-[--sidebar-edge] motion-reduce:transition-none';
const SWEEPS =
  '[transition:width_var(--transition-duration-expand)_var(--ease-expand),--sidebar-edge_var(--transition-duration-layout)_var(--ease-layout)] motion-reduce:transition-none';

/**
 * The panel's place in the window. An expanded panel covers the conversation as far as the sidebar. Its place keeps its
 * width meanwhile, so that nothing beneath is laid out again.
 */
export function SidePanelSeat({ row, threadId }: SidePanelSeatProps) {
  const isOpen = useIsPanelShown();
  const isExpanded = useStore((state) => state.sidePanelExpanded) && isOpen;
  const isResizing = useStore((state) => state.sidePanelResizing);
  const sidebarWidth = useSidebarWidth();
  const isSidebarCollapsed = !useIsSidebarShown();
  const width = useSidePanelWidth();
  useSidePanelKeys(threadId);
  // The width is animated only while the panel opens or closes. At other times it follows the window's width at once.
  const isMoving = useJustChanged(isOpen, SETTLE_MS);
  const isSweeping = useJustChanged(isExpanded, SETTLE_MS);
  const isOverThread = isExpanded || isSweeping;
  const moves = isMoving && !isResizing ? WIDTH_MOVES : '';
  const surface = {
    '--sidebar-edge': isSidebarCollapsed ? '0px' : `${sidebarWidth}px`,
    width: isExpanded ? 'calc(100vw - var(--sidebar-edge))' : '100%',
  } as CSSProperties;
  return (
    <aside aria-label="Side panel" inert={!isOpen} aria-hidden={!isOpen} className="contents">
      <div
        inert={isExpanded}
        className={`peer z-panel relative shrink-0 overflow-hidden ${isOpen ? 'w-gutter' : 'w-0'} ${moves}`}
      >
        <SidePanelResizer containerRef={row} threadId={threadId} />
      </div>
      <div
        style={{ width: isOpen ? width : 0 }}
        className={`relative shrink-0 [--edge:var(--color-line-faint)] peer-hover:[--edge:var(--color-line-strong)] ${isOverThread ? 'z-panel-expanded' : ''} ${moves}`}
      >
        <div
          style={surface}
          className={`bg-popover-bg absolute inset-y-0 right-0 overflow-hidden ${isResizing ? '' : isSweeping ? SWEEPS : FOLLOWS_SIDEBAR}`}
        >
          {/* Beside the composer, notices needn't stay above it. */}
          {width >= ROOM_FOR_NOTICES_PX && <div className="below-toasts absolute bottom-0" />}
          <div
            data-side-panel=""
            tabIndex={-1}
            style={{ width: isOverThread ? '100%' : width }}
            className="flex h-full flex-col outline-none"
          >
            <SidePanelTabBar
              threadId={threadId}
              expanded={isExpanded}
              clusterWidth={isSidebarCollapsed ? COLLAPSED_LEFT_WIDTH_PX : sidebarWidth}
            />
            <SidePanelBody threadId={threadId} />
          </div>
          {/* Beside the sidebar, the expanded panel needs no line: the sidebar has one. */}
          {!(isExpanded && !isSweeping) && (
            <div className="duration-hover pointer-events-none absolute inset-y-0 left-0 border-l border-(--edge) transition-colors" />
          )}
        </div>
      </div>
    </aside>
  );
}
