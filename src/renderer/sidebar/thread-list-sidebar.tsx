import { selectIncomingAskCount } from '@vorn/client-core/prompts/incoming-asks-slice';
import { House, Inbox, LayoutGrid } from 'lucide-react';
import { useStore } from '../store/app-store';
import { HOME } from '../store/navigation/pages';
import { selectActiveSurface } from '../store/navigation/tabs-slice';
import { useVornStore } from '../store/session/session-scope';
import { useFeatureFlag } from '../store/session/use-feature-flag';
import { GroupedSidebar } from './grouped-sidebar';
import { SidebarNavItem } from './sidebar-nav-item';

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
