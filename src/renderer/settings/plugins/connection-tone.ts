import type { IntegrationsSlice } from '@vorn/client-core/integrations/integrations-slice';
import { counted } from '@vorn/client-core/text/counted';
import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';

/** How a connection does: there is none, it is being tested, it fails, or it works. */
export type ConnectionTone = 'none' | 'checking' | 'bad' | 'ok';

type Tests = Pick<IntegrationsSlice, 'catalogTest' | 'catalogTesting'>;

/** Of several accounts, one that fails counts more than one that is being tested. */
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

export interface CustomServerStatus {
  dot: 'ok' | 'bad' | 'checking' | 'unknown';
  /** Stands under the server's name. */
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
