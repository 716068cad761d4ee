import type { ComponentType } from 'react';
import { PageHeader } from '../components/ui/page/page-header';
import { useVornStore } from '../store/session/session-scope';
import { DevicesContent } from './devices/devices';
import { ArchivedContent } from './pages/archived';
import { ChangelogContent } from './pages/changelog';
import { FeatureFlagsContent } from './pages/feature-flags';
import { AgentsMdContent } from './pages/instructions';
import { ModelsContent } from './pages/models';
import { PreferencesContent } from './pages/preferences';
import { isPageVisible, PAGE_BY_TAB, PREFERENCES } from './settings-pages';
import { PlanUsageContent } from './usage/plan-usage';

const CONTENTS: ReadonlyMap<string, ComponentType> = new Map([
  ['models', ModelsContent],
  ['agents', AgentsMdContent],
  ['flags', FeatureFlagsContent],
  ['plan', PlanUsageContent],
  ['devices', DevicesContent],
  ['archived', ArchivedContent],
  ['changelog', ChangelogContent],
]);

/** One page of the settings. If the page doesn't exist, or isn't for this user, the preferences show instead. */
export function SettingsView({ tab }: { tab: string }) {
  const isInternal = useVornStore((state) => state.user?.isInternal ?? false);
  const asked = PAGE_BY_TAB.get(tab);
  const page = asked && isPageVisible(asked, isInternal) ? asked : PREFERENCES;
  const Content = CONTENTS.get(page.tab) ?? PreferencesContent;
  return (
    <section key={page.tab} aria-label={page.label} className="absolute inset-0">
      {/* This element has no position of its own. A bar at the page's end is therefore placed in the section around
          it, and stays while the page scrolls. */}
      <div className="h-full overflow-y-auto">
        <div className="max-w-page px-page-edge mx-auto flex min-h-full flex-col pt-10 pb-24">
          <PageHeader title={page.label} subtitle={page.subtitle} />
          <Content />
        </div>
      </div>
    </section>
  );
}
