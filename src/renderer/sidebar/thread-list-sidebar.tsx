import { selectIncomingAskCount } from '@vorn/client-core/prompts/incoming-asks-slice';
import { House, Inbox, LayoutGrid, Settings } from 'lucide-react';
import { type MouseEvent, useRef } from 'react';
import { asOneClick } from '../components/ui/clicks/double-clicks';
import { IconButton } from '../components/ui/controls/icon-button';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { FadingScrollbar } from '../components/ui/scrolling/fading-scrollbar';
import { modHotkey } from '../keys/mod-hotkey';
import { useStore } from '../store/app-store';
import { HOME } from '../store/navigation/pages';
import { selectActiveSurface } from '../store/navigation/tabs-slice';
import { useVornStore } from '../store/session/session-scope';
import { useFeatureFlag } from '../store/session/use-feature-flag';
import { ProfileRow } from './profile-row';
import { SidebarNavItem } from './sidebar-nav-item';
import { WorkspacesView } from './workspaces-view';

/** The sidebar outside of the settings: buttons for the main pages, and the project's threads. */
export function ThreadListSidebar() {
  const shown = useStore(selectActiveSurface)?.type;
  const hasInbox = useFeatureFlag('cross_user_asks');
  const askCount = useVornStore(selectIncomingAskCount);
  const { openPage } = useStore.getState();
  return (
    <nav aria-label="Sidebar" className="flex min-h-0 grow flex-col pr-1.5 pl-2">
      <div className="flex shrink-0 flex-col pt-2 pb-2">
        <SidebarNavItem icon={House} label="Home" active={shown === 'home'} onClick={() => openPage(HOME)} />
        {hasInbox && (
          <SidebarNavItem
            icon={Inbox}
            label="Inbox"
            badge={askCount}
            active={shown === 'inbox'}
            onClick={() => openPage({ type: 'inbox' })}
          />
        )}
        <SidebarNavItem
          icon={LayoutGrid}
          label="Plugins"
          active={shown === 'plugins'}
          onClick={() => openPage({ type: 'plugins' })}
        />
      </div>
      <GroupedSidebar />
    </nav>
  );
}

function GroupedSidebar() {
  const scroller = useRef<HTMLDivElement>(null);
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
          <IconButton icon={Settings} aria-label="Settings" onClick={asOneClick(openSettings)} />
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

const isOpenInNewTabClick = ({ metaKey, ctrlKey }: Pick<MouseEvent, 'metaKey' | 'ctrlKey'>) => metaKey || ctrlKey;
