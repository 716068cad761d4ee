import type { IntegrationsSlice } from '@vorn/client-core/integrations/integrations-slice';
import type { CatalogEntry } from '@vorn/gateway-api/integrations';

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
