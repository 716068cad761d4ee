import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import type { ConnectionTone } from './connection-tone';

/** Returns the state of a connection in words. */
export function statusLabel(entry: CatalogEntry, tone: ConnectionTone, test: TestResult | undefined): string {
  const { multiInstance, instances, connected, toolCount } = entry;
  if (!(multiInstance ? instances.length > 0 : connected)) return 'Not connected';
  if (tone === 'checking') return 'Checking…';
  if (tone === 'bad') return multiInstance ? 'Action needed' : test?.error || 'Disconnected — reconnect';
  const count = multiInstance ? toolCount : test?.toolCount;
  return count === undefined ? 'Connected' : `Connected — ${count} tools`;
}
