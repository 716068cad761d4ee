import { Maximize2, Minimize2, PanelRight, PanelRightClose } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { WINDOW_CLOSE_AREA_PX } from '../components/ui/window-close';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { useIsPanelShown } from '../store/navigation/columns-slice';

interface ButtonProps {
  threadId: string;
}

const TOOLTIP_GAP = 6;

function SidePanelToggleButton({ threadId }: ButtonProps) {
  const isOpen = useIsPanelShown();
  const label = isOpen ? 'Hide panel' : 'Show panel';
  return (
    <Tooltip message={label} hotkey={modHotkey('B', true)} placement="below" gap={TOOLTIP_GAP}>
      <IconButton
        icon={isOpen ? PanelRightClose : PanelRight}
        aria-label={label}
        onClick={() => useStore.getState().toggleSidePanelOpen(threadId)}
      />
    </Tooltip>
  );
}

/** A single button for expanding and going back, so that it keeps the focus. */
function SidePanelExpandButton({ threadId }: ButtonProps) {
  const isExpanded = useStore((state) => state.sidePanelExpanded);
  const label = isExpanded ? 'Exit expanded panel' : 'Expand panel';
  return (
    <Tooltip message={label} hotkey={modHotkey('B', true, true)} placement="below" gap={TOOLTIP_GAP}>
      <IconButton
        icon={isExpanded ? Minimize2 : Maximize2}
        aria-label={label}
        onClick={() => useStore.getState().setSidePanelExpanded(threadId, !isExpanded)}
      />
    </Tooltip>
  );
}

/**
 * The size of the button that opens the panel. It lies over the right end of the tab bar, which leaves this much room
 * for it.
 */
export const TOGGLE_PAD_LEFT = 8;
export const TOGGLE_BUTTON_SIZE = 28;
export const TOGGLE_PAD_RIGHT_MAX = 8;

const GAP = 2;
const PAD_RIGHT = WINDOW_CLOSE_AREA_PX > 0 ? WINDOW_CLOSE_AREA_PX + GAP : TOGGLE_PAD_RIGHT_MAX;

/** Returns how much of the panel's own tab bar the buttons cover. */
export const clusterWidthOver = (isExpanded: boolean) =>
  TOGGLE_PAD_LEFT + TOGGLE_BUTTON_SIZE + (isExpanded ? 0 : GAP + TOGGLE_BUTTON_SIZE) + PAD_RIGHT;

/** The panel's buttons, over the right end of the window's top edge. Tabs fade out before they reach them. */
export function SidePanelCluster({ threadId }: { threadId: string }) {
  const isOpen = useIsPanelShown();
  const isExpanded = useStore((state) => state.sidePanelExpanded) && isOpen;
  return (
    <div
      style={{ gap: GAP, paddingLeft: TOGGLE_PAD_LEFT, paddingRight: PAD_RIGHT }}
      className="z-cluster h-band pointer-events-none absolute top-0 right-0 flex items-center *:pointer-events-auto"
    >
      <div className="bg-surface-chrome border-line-faint pointer-events-none! absolute inset-0 -z-1 border-b mask-l-from-[calc(100%-8px)]" />
      {isOpen && <SidePanelExpandButton threadId={threadId} />}
      {!isExpanded && <SidePanelToggleButton threadId={threadId} />}
    </div>
  );
}
