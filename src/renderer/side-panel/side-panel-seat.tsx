import type { RefObject } from 'react';
import { useStore } from '../store/app-store';
import { resolveSidePanelWidth } from '../store/side-panel/side-panel-width';
import { SidePanelBody } from './side-panel-body';
import { SidePanelResizer } from './side-panel-resizer';

interface SidePanelSeatProps {
  row: RefObject<HTMLDivElement | null>;
  threadId: string;
}

/** The panel's place in the window. Expanded, the panel leaves it and covers the conversation. */
export function SidePanelSeat({ row, threadId }: SidePanelSeatProps) {
  const isOpen = useStore((state) => state.sidePanelOpen);
  const width = useStore((state) => resolveSidePanelWidth(state.sidePanelWidthFraction, state.leftSidebarWidth));
  const isResizing = useStore((state) => state.sidePanelResizing);
  const moves = isResizing ? '' : 'duration-layout ease-layout transition-[width]';
  return (
    <>
      <div className={`z-panel relative shrink-0 ${isOpen ? 'w-gutter' : 'pointer-events-none w-0'} ${moves}`}>
        <SidePanelResizer row={row} threadId={threadId} />
      </div>
      <div
        inert={!isOpen}
        aria-hidden={!isOpen}
        style={{ width: isOpen ? width : 0 }}
        className={`bg-popover-bg border-line-faint relative shrink-0 overflow-hidden border-l ${moves}`}
      >
        <div data-side-panel="" style={{ width }} className="pt-band flex h-full flex-col">
          <SidePanelBody threadId={threadId} />
        </div>
      </div>
    </>
  );
}
