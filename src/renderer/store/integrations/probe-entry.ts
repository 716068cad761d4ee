import type { IntegrationsSlice } from '@vorn/client-core/integrations/integrations-slice';
import type { CatalogEntry } from '@vorn/gateway-api/integrations';

/** Returns what can be tested of an entry: the entry itself, or each of its accounts. */
function connectionsOf(entry: CatalogEntry): Pick<CatalogEntry, 'slug' | 'storage'>[] {
  const { slug, storage, connected, multiInstance, instances } = entry;
  if (!connected) return [];
  return multiInstance ? instances.map((account) => ({ slug: account.slug, storage })) : [{ slug, storage }];
}

/** Tests whether a connected entry works, and which tools it has. */
export function probeEntry({ testIntegration }: Pick<IntegrationsSlice, 'testIntegration'>, entry: CatalogEntry) {
  for (const connection of connectionsOf(entry)) void testIntegration(connection);
}

/** Like `probeEntry`, but only for connections without a test result. */
export function probeUntested(
  {
    catalogTest,
    catalogTesting,
    testIntegration,
  }: Pick<IntegrationsSlice, 'catalogTest' | 'catalogTesting' | 'testIntegration'>,
  entry: CatalogEntry,
) {
  for (const connection of connectionsOf(entry)) {
    const { slug } = connection;
    if (!catalogTest.has(slug) && !catalogTesting.has(slug)) void testIntegration(connection);
  }
}
