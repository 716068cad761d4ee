import { Maximize2, Minimize2, PanelRight, PanelRightClose } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { useIsPanelShown } from '../store/navigation/columns-slice';

interface ButtonProps {
  threadId: string;
}

const GAP = 6;

export function SidePanelToggleButton({ threadId }: ButtonProps) {
  const isOpen = useIsPanelShown();
  const label = isOpen ? 'Hide panel' : 'Show panel';
  return (
    <Tooltip message={label} hotkey={modHotkey('B', true)} placement="below" gap={GAP}>
      <IconButton
        icon={isOpen ? PanelRightClose : PanelRight}
        aria-label={label}
        onClick={() => useStore.getState().toggleSidePanelOpen(threadId)}
      />
    </Tooltip>
  );
}

/** A single button for expanding and going back, so that it keeps the focus. */
export function SidePanelExpandButton({ threadId }: ButtonProps) {
  const isExpanded = useStore((state) => state.sidePanelExpanded);
  const label = isExpanded ? 'Exit expanded panel' : 'Expand panel';
  return (
    <Tooltip message={label} hotkey={modHotkey('B', true, true)} placement="below" gap={GAP}>
      <IconButton
        icon={isExpanded ? Minimize2 : Maximize2}
        aria-label={label}
        onClick={() => useStore.getState().setSidePanelExpanded(threadId, !isExpanded)}
      />
    </Tooltip>
  );
}
