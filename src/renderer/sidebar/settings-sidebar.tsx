import { ArrowLeft, Undo2 } from 'lucide-react';
import { useState } from 'react';
import { asOneClick } from '../components/ui/clicks/double-clicks';
import { IconButton } from '../components/ui/controls/icon-button';
import { SearchInput } from '../components/ui/controls/text-field';
import { Tooltip } from '../components/ui/hover-details/tooltip';
import { useFoundList } from '../components/ui/scrolling/use-found-list';
import { modHotkey } from '../keys/mod-hotkey';
import { isPageVisible, SETTINGS_NAV_GROUPS } from '../settings/settings-pages';
import { type FoundPage, searchSettings } from '../settings/settings-search';
import { useStore } from '../store/app-store';
import { useVornStore } from '../store/session/session-scope';
import { unseenEntries } from '../store/settings/changelog-slice';
import { ProfileRow } from './profile-row';
import { SectionHeader } from './section-header';
import { SidebarNavItem } from './sidebar-nav-item';

/** The list of the settings' pages, with a search for single settings. */
export function SettingsSidebar() {
  const isInternal = useVornStore((state) => state.user?.isInternal ?? false);
  const [query, setQuery] = useState('');
  const found = searchSettings(query, isInternal, desktopBridge.platform);
  const { navigateBackToApp } = useStore.getState();
  return (
    <nav aria-label="Settings" className="flex min-h-0 grow flex-col pr-1.5 pl-2">
      <div className="shrink-0 py-2">
        <SidebarNavItem icon={ArrowLeft} label="Back to app" onClick={navigateBackToApp} />
      </div>
      <SearchInput
        className="shrink-0"
        aria-label="Search settings"
        placeholder="Search settings..."
        value={query}
        onChange={setQuery}
        onKeyDown={(event) => {
          const first = found?.[0];
          if (event.key === 'Enter' && first) goTo(first.page.tab);
        }}
      />
      <div ref={useFoundList(query)} data-hide-scrollbar="" className="scroll-mask-y mt-2 min-h-0 grow overflow-y-auto">
        {found ? <SearchResults found={found} /> : <Pages isInternal={isInternal} />}
      </div>
      <ProfileRow>
        <Tooltip message="Back to app" hotkey={modHotkey(',')} placement="above">
          <IconButton icon={Undo2} aria-label="Back to app" onClick={asOneClick(navigateBackToApp)} />
        </Tooltip>
      </ProfileRow>
    </nav>
  );
}

const goTo = (tab: string) => useStore.getState().navigateCurrentTab({ type: 'settings', tab });

function Pages({ isInternal }: { isInternal: boolean }) {
  const shown = useStore(({ appView }) => (appView?.type === 'settings' ? appView.tab : null));
  const hasUnseenChangelog = useHasUnseenChangelog();
  return SETTINGS_NAV_GROUPS.map(({ label, pages }) => (
    <section key={label} className="not-first:mt-2">
      <SectionHeader label={label} />
      {pages
        .filter((page) => isPageVisible(page, isInternal))
        .map(({ tab, label, icon }) => (
          <SidebarNavItem
            key={tab}
            icon={icon}
            label={label}
            active={tab === shown}
            dot={tab === 'changelog' && hasUnseenChangelog}
            onClick={() => goTo(tab)}
          />
        ))}
    </section>
  ));
}

/** Whether something was published since the user last looked. */
function useHasUnseenChangelog(): boolean {
  const entries = useStore((state) => state.changelogEntries);
  const lastSeenAt = useVornStore((state) => state.lastSeenChangelogAt);
  return unseenEntries(entries, lastSeenAt).length > 0;
}

function SearchResults({ found }: { found: readonly FoundPage[] }) {
  if (found.length === 0) {
    return (
      <p role="status" className="text-medium text-faint h-row flex items-center px-2">
        No matches
      </p>
    );
  }
  return found.map(({ page: { tab, label, icon }, items }) => (
    <section key={tab} className="not-first:mt-2">
      <SectionHeader label={label} />
      {items.map((item) => (
        <SidebarNavItem key={item} icon={icon} label={item} onClick={() => goTo(tab)} />
      ))}
    </section>
  ));
}
