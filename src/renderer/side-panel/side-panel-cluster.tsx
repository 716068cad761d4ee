import { useStore } from '../store/app-store';
import { SidePanelExitExpandButton, SidePanelExpandButton, SidePanelToggleButton } from './side-panel-buttons';

/** While the panel is closed, its button lies over the right end of the tab bar, which leaves it so much room. */
export const TOGGLE_PAD_LEFT = 8;
export const TOGGLE_BUTTON_SIZE = 28;
export const TOGGLE_PAD_RIGHT_MAX = 8;

/** The panel's buttons, over the right end of the top edge. */
export function SidePanelCluster({ threadId }: { threadId: string }) {
  const isOpen = useStore((state) => state.sidePanelOpen);
  const isExpanded = useStore((state) => state.sidePanelExpanded);
  return (
    <div className="z-cluster h-band absolute top-0 right-0 flex items-center gap-0.5 pr-2 pl-5">
      {isExpanded ? (
        <SidePanelExitExpandButton threadId={threadId} />
      ) : (
        <>
          {isOpen && <SidePanelExpandButton threadId={threadId} />}
          <SidePanelToggleButton threadId={threadId} />
        </>
      )}
    </div>
  );
}
