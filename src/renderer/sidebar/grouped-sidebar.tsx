import { Settings } from 'lucide-react';
import { type MouseEvent, useRef } from 'react';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { FadingScrollbar } from '../components/ui/scrolling/fading-scrollbar';
import { useScrollMask } from '../components/ui/scrolling/use-scroll-mask';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { isOpenInNewTabClick } from './is-open-in-new-tab-click';
import { ProfileRow } from './profile-row';
import { WorkspacesView } from './workspaces-view';

export function GroupedSidebar() {
  const scroller = useRef<HTMLDivElement>(null);
  useScrollMask(scroller);
  return (
    <>
      {/* The negative margin makes room for the scrollbar beside the rows. */}
      <div className="relative -mr-1.5 flex min-h-0 grow flex-col">
        <div
          ref={scroller}
          role="none"
          onClickCapture={useStore.getState().keepSidebarInUse}
          className="scroll-mask-y min-h-0 grow overflow-y-auto pr-1.5"
        >
          <WorkspacesView />
        </div>
        <FadingScrollbar scrollRef={scroller} thumbWidth={4} interactive />
      </div>
      <ConnectionLine />
      <ProfileRow>
        <Tooltip message="Settings" hotkey={modHotkey(',')} placement="above">
          <IconButton icon={Settings} aria-label="Settings" onClick={openSettings} />
        </Tooltip>
      </ProfileRow>
    </>
  );
}

function openSettings(event: MouseEvent) {
  const { navigateCurrentTab, openNewTab } = useStore.getState();
  const open = isOpenInNewTabClick(event) ? openNewTab : navigateCurrentTab;
  open({ type: 'settings', tab: 'settings' });
}

/** Shows the state of the connection while no news of the threads can arrive. */
function ConnectionLine() {
  const text = useVornStore((state) => state.statusMessage);
  if (!text) return null;
  return (
    <p role="status" className="text-small text-dim loading-appear shrink-0 px-2 py-1">
      {text}
    </p>
  );
}
