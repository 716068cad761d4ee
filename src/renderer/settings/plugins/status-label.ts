/*
 * Turns an entry and its latest test into the words for its state, once for services and once for
 * own servers. In both, a running check hides an earlier failure.
 */
import { counted } from '@vorn/client-core/text/counted';
import type { CatalogEntry, TestResult } from '@vorn/gateway-api/integrations';
import type { ConnectionTone } from './connection-tone';

/** Returns the state of a connection in words. */
export function statusLabel(entry: CatalogEntry, tone: ConnectionTone, test: TestResult | undefined): string {
  const { multiInstance, instances, connected, toolCount } = entry;
  // A service with several instances counts as connected once it has one, whatever `connected`
  // says.
  if (!(multiInstance ? instances.length > 0 : connected)) return 'Not connected';
  if (tone === 'checking') return 'Checking…';
  if (tone === 'bad') return multiInstance ? 'Action needed' : test?.error || 'Disconnected — reconnect';
  const count = multiInstance ? toolCount : test?.toolCount;
  // A count of 0 is still shown; just an unknown one is left out.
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
  // A test's count replaces the entry's: 1 wins over 4.
  const { toolCount } = test ?? entry;
  return {
    dot: test || entry.connected ? 'ok' : 'unknown',
    line: counted(toolCount, 'tool'),
  };
}
