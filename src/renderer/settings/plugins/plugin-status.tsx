import type { IntegrationsSlice } from '@vorn/client-core/integrations/integrations-slice';
import { counted } from '@vorn/client-core/text/counted';
import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import { LoaderCircle } from 'lucide-react';
import { Dot, STATUS_DOT_CLASS } from '../../components/ui/dot';

/** The state of a connection: it doesn't exist, is being tested, fails, or works. */
export type ConnectionTone = 'none' | 'checking' | 'bad' | 'ok';

type Tests = Pick<IntegrationsSlice, 'catalogTest' | 'catalogTesting'>;

/** Returns the state of a service. If one of several accounts fails, that counts more than a running test. */
export function dotTone(entry: CatalogEntry, { catalogTest, catalogTesting }: Tests): ConnectionTone {
  const { slug, connected, multiInstance, instances } = entry;
  if (!connected) return 'none';
  const hasFailed = (one: string) => catalogTest.get(one)?.connected === false;
  if (!multiInstance) return catalogTesting.has(slug) ? 'checking' : hasFailed(slug) ? 'bad' : 'ok';
  if (instances.length === 0) return 'none';
  if (instances.some((account) => hasFailed(account.slug))) return 'bad';
  const isPending = (one: string) => catalogTesting.has(one) || !catalogTest.has(one);
  return instances.some((account) => isPending(account.slug)) ? 'checking' : 'ok';
}

/** Returns the state of a connection in words. */
export function statusLabel(entry: CatalogEntry, tone: ConnectionTone, test: TestResult | undefined): string {
  const { multiInstance, instances, connected, toolCount } = entry;
  if (!(multiInstance ? instances.length > 0 : connected)) return 'Not connected';
  if (tone === 'checking') return 'Checking…';
  if (tone === 'bad') return multiInstance ? 'Action needed' : test?.error || 'Disconnected — reconnect';
  const count = multiInstance ? toolCount : test?.toolCount;
  return count === undefined ? 'Connected' : `Connected — ${count} tools`;
}

export interface CustomServerStatus {
  dot: 'ok' | 'bad' | 'checking' | 'unknown';
  /** The text below the server's name. */
  line: string;
}

export function describeCustomStatus(
  entry: Pick<CatalogEntry, 'connected' | 'toolCount'>,
  test: TestResult | undefined,
  testing: boolean,
): CustomServerStatus {
  if (testing) return { dot: 'checking', line: 'Checking tools…' };
  if (test?.connected === false) return { dot: 'bad', line: test.error || 'Connection issue' };
  const { toolCount } = test ?? entry;
  return {
    dot: test || entry.connected ? 'ok' : 'unknown',
    line: counted(toolCount, 'tool'),
  };
}

const LABELS = { checking: 'Checking', bad: 'Action needed', ok: 'Connected' };

export function StatusGlyph({ tone }: { tone: ConnectionTone }) {
  if (tone === 'none') return null;
  return (
    <span role="img" aria-label={LABELS[tone]} className="flex size-3.5 shrink-0 items-center justify-center">
      {tone === 'checking' ? (
        <LoaderCircle size={14} className="text-faint animate-spin" />
      ) : (
        <Dot className={tone === 'ok' ? STATUS_DOT_CLASS.success : 'bg-error'} />
      )}
    </span>
  );
}
