import { Maximize2, Minimize2, PanelRight, PanelRightClose } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';

interface ButtonProps {
  threadId: string;
}

const GAP = 6;

export function SidePanelToggleButton({ threadId }: ButtonProps) {
  const isOpen = useStore((state) => state.sidePanelOpen);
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

export function SidePanelExpandButton({ threadId }: ButtonProps) {
  return (
    <Tooltip message="Expand panel" hotkey={modHotkey('B', true, true)} placement="below" gap={GAP}>
      <IconButton
        icon={Maximize2}
        aria-label="Expand panel"
        onClick={() => useStore.getState().setSidePanelExpanded(threadId, true)}
      />
    </Tooltip>
  );
}

export function SidePanelExitExpandButton({ threadId }: ButtonProps) {
  return (
    <Tooltip message="Exit expanded panel" hotkey={modHotkey('B', true, true)} placement="below" gap={GAP}>
      <IconButton
        icon={Minimize2}
        aria-label="Exit expanded panel"
        onClick={() => useStore.getState().setSidePanelExpanded(threadId, false)}
      />
    </Tooltip>
  );
}
