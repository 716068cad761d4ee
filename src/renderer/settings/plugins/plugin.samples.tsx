import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import type { ComponentProps } from 'react';
import { PluginDescription } from './plugin-description';
import { PluginHeader } from './plugin-header';
import { PluginToolsList } from './plugin-tools-list';
import { ScrollRail } from './scroll-rail';

export const title = 'One plugin';

const TOOLS = Array.from({ length: 20 }, (_, index) => `read_pier_${index + 1}`);
const ACCOUNTS = [{ slug: 'google-ada', label: 'ada@skerry.example' }];
const WORKS: TestResult = { connected: true, toolCount: 20, toolNames: TOOLS, error: null };
const FAILS: TestResult = { connected: false, toolCount: 0, toolNames: [], error: null };

export default function PluginSamples() {
  return (
    <>
      <Header slug="x" name="X" />
      <Header slug="linear" name="Linear" isConnecting />
      <Header slug="google" name="Google" entry={{ multiInstance: true }} />
      <Header
        slug="google"
        name="Google"
        entry={{ multiInstance: true, connected: true, instances: ACCOUNTS, toolCount: 23 }}
        tone="ok"
      />
      <Header slug="github" name="GitHub" entry={{ connected: true }} tone="ok" test={WORKS} />
      <Header slug="notion" name="Notion" entry={{ connected: true }} tone="checking" isTesting />
      <Header slug="sentry" name="Sentry" entry={{ connected: true }} tone="bad" test={FAILS} />
      <Header slug="slack" name="Slack" entry={{ connected: true }} tone="bad" test={FAILS} isBusy />
      <Header
        slug="tides"
        name="Tide tables of all harbours between the skerries"
        entry={{ connected: true, source: 'custom', authMode: 'static_headers' }}
        tone="bad"
        test={{ ...FAILS, error: 'The server did not answer within 10 s, and neither did the one behind it.' }}
      />
      <PluginDescription text={'Says when the water is high, when it is low, and which pier is dry. '.repeat(8)} />
      <PluginToolsList tools={TOOLS} total={40} loading={false} />
      <PluginToolsList tools={[]} total={0} loading />
      <div className="w-full overflow-hidden pr-6">
        <ScrollRail>
          {TOOLS.slice(0, 5).map((name) => (
            <div
              key={name}
              className="bg-surface-active rounded-card flex h-32 w-60 items-center justify-center font-mono"
            >
              {name}
            </div>
          ))}
        </ScrollRail>
      </div>
    </>
  );
}

interface HeaderProps extends Partial<Omit<ComponentProps<typeof PluginHeader>, 'entry'>> {
  slug: string;
  name: string;
  entry?: Partial<CatalogEntry>;
}

const idle = () => {};

const Header = ({ slug, name, entry, ...rest }: HeaderProps) => (
  <div className="w-full">
    <PluginHeader
      entry={{
        slug,
        displayName: name,
        description: '',
        category: '',
        storage: 'mcp',
        source: 'catalog',
        connected: false,
        multiInstance: false,
        instances: [],
        serverId: null,
        url: null,
        authMode: 'oauth',
        toolNames: [],
        toolCount: 0,
        ...entry,
      }}
      tone="none"
      test={undefined}
      isTesting={false}
      isConnecting={false}
      isBusy={false}
      onConnect={idle}
      onCancel={idle}
      onReconnect={idle}
      onTest={idle}
      onDisconnect={idle}
      {...rest}
    />
  </div>
);
