import type { ComponentType } from 'react';
import { PageHeader } from '../components/ui/page/page-header';
import { useVornStore } from '../store/session/session-scope';
import { AgentsMdContent } from './pages/agents-md';
import { ArchivedContent } from './pages/archived';
import { ChangelogContent } from './pages/changelog';
import { DevicesContent } from './pages/devices';
import { FeatureFlagsContent } from './pages/feature-flags';
import { ModelsContent } from './pages/models';
import { PlanUsageContent } from './pages/plan-usage';
import { PreferencesContent } from './pages/preferences';
import { isPageVisible, PAGE_BY_TAB, PREFERENCES } from './settings-pages';

const CONTENTS: ReadonlyMap<string, ComponentType> = new Map([
  ['models', ModelsContent],
  ['agents', AgentsMdContent],
  ['flags', FeatureFlagsContent],
  ['plan', PlanUsageContent],
  ['devices', DevicesContent],
  ['archived', ArchivedContent],
  ['changelog', ChangelogContent],
]);

/** One page of the settings; the preferences in place of one that is unknown, or not for this user. */
export function SettingsView({ tab }: { tab: string }) {
  const isInternal = useVornStore((state) => state.user?.isInternal ?? false);
  const asked = PAGE_BY_TAB.get(tab);
  const page = asked && isPageVisible(asked, isInternal) ? asked : PREFERENCES;
  const Content = CONTENTS.get(page.tab) ?? PreferencesContent;
  return (
    <section key={page.tab} aria-label={page.label} className="absolute inset-0">
      {/* Not positioned itself, so that a bar above the page's end stays there while the page scrolls. */}
      <div className="h-full overflow-y-auto">
        <div className="max-w-page px-page-edge mx-auto flex min-h-full flex-col pt-10 pb-16">
          <PageHeader title={page.label} subtitle={page.subtitle} />
          <Content />
        </div>
      </div>
    </section>
  );
}
