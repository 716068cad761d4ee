import { useState } from 'react';
import { Line } from '../../gallery/line';
import { sampleSources } from '../../markdown/sample-sources';
import { MarkdownSourcesContext } from '../../store/markdown-context';
import { Lede } from './briefing-text';
import { ConnectedPluginsRow } from './connected-plugins';
import { BriefingShell } from './no-briefing';
import { InlineSourceGlyph, sourceName } from './tasks/source-mark';

export const title = 'Home';

const LEDE = `**Two things went well today.** Noor merged ⟦github_pr:harbour/map#121⟧, and \`npm run tides\` is green again.
The harbour office has put its [summer notice](https://example.com/notice) online.

Nobody has taken ⟦linear:HAR-42⟧ yet, and it is due tomorrow.`;

const SOURCES = ['github', 'linear', 'slack', 'gmail', 'calendar', 'notion', 'vorn', 'news'];

const PLUGINS = [
  { slug: 'github', displayName: 'GitHub' },
  { slug: 'linear', displayName: 'Linear' },
  { slug: 'tide-tables', displayName: 'Tide tables' },
];

export default function HomeSamples() {
  const doNothing = () => {};
  return (
    <>
      <MarkdownSourcesContext value={sampleSources}>
        <Lede text={LEDE} />
      </MarkdownSourcesContext>
      <ConnectedPluginsRow plugins={PLUGINS} />
      <ConnectedPluginsRow plugins={[]} />
      <Line label="sources">
        {SOURCES.map((origin) => (
          <InlineSourceGlyph key={origin} origin={origin} provenance={sourceName(origin)} />
        ))}
      </Line>
      <BriefingShell status="empty" error={null} refreshing={false} onRefresh={doNothing} />
      <BriefingShell status="loading" error={null} refreshing={false} />
      <FailedShell />
    </>
  );
}

/** A briefing that fails at every attempt. */
function FailedShell() {
  const [refreshing, setRefreshing] = useState(false);
  const retry = () => {
    setRefreshing(true);
    setTimeout(() => setRefreshing(false), 2000);
  };
  return (
    <BriefingShell
      status="error"
      error="The gateway did not answer in time."
      refreshing={refreshing}
      onRefresh={retry}
    />
  );
}
