import type { ConnectResult } from '@vorn/client-core/integrations/integrations-slice';
import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { sleep } from '@vorn/gateway-api/clock';
import { useStore } from '../app-store';
import { vornStore } from '../session/running-session';
import { probeEntry } from './probe-entry';

const RETRY_MS = 5000;

/**
 * Opens the service's sign-in page in the user's browser, if the gateway has given its address. `slug` is the entry
 * that the domain store shows as connecting.
 */
export async function openConnectFlow({ authorizeUrl }: Pick<ConnectResult, 'authorizeUrl'>, slug?: string) {
  if (!authorizeUrl) return;
  try {
    await desktopBridge.openExternal(authorizeUrl);
  } catch (error) {
    if (slug !== undefined) vornStore().getState().clearConnecting(slug);
    useStore.getState().notifyError('openConnectFlow', error, 'Failed to open the browser');
  }
}

/**
 * Shows in this window how a sign-in has ended, wherever it was begun, and tells the agent in every thread that waits
 * for the service. Since any site can open the link that ends a sign-in, the gateway's catalog decides whether the
 * service is connected. Threads are only told by a window that has begun a sign-in, which also tells the other windows.
 */
export function followConnectFlows({ getState: domain, subscribe }: VornStore): () => void {
  const serviceOf = (slug: string) => domain().connectorTypeBySlug.get(slug) ?? slug;
  const promptsFor = (service: string) =>
    [...domain().pendingPromptsByThread.values()].flatMap((prompt) =>
      prompt.kind === 'integration_connect' && prompt.content.slug === service ? prompt : [],
    );
  /** Services for which this window has begun a sign-in. The catalog may show the sign-in's end before the link arrives. */
  const begun = new Set<string>();
  const stopWatching = subscribe(({ connectingSlugs }, before) => {
    if (connectingSlugs === before.connectingSlugs) return;
    for (const slug of connectingSlugs) if (!before.connectingSlugs.has(slug)) begun.add(serviceOf(slug));
  });

  function tellThreads(service: string) {
    const connected = domain().catalog.filter((entry) => entry.slug === service && entry.connected);
    for (const { threadId, content } of promptsFor(service)) {
      // A server of the user's own may have the slug of a service.
      if (!connected.some(({ source }) => source === content.kind)) continue;
      if (findThreadById(domain(), threadId)?.archived) continue;
      void domain().respondToConnectIntegration(threadId, 'connected');
    }
  }

  let hasStopped = false;
  /** Reads the catalog until it succeeds: the gateway may be out of reach just when the browser leads back. */
  async function readCatalog() {
    while (!(await domain().fetchCatalog()) && !hasStopped) await sleep(RETRY_MS);
  }

  const otherWindows = new BroadcastChannel('vorn:connected');
  otherWindows.addEventListener('message', async ({ data: service }) => {
    await readCatalog();
    if (!hasStopped) tellThreads(service);
  });
  const stopListening = desktopBridge.onMcpOAuthComplete(async ({ connector, serverId, status }) => {
    const service = serviceOf(connector);
    const isAwaited = begun.delete(service) || promptsFor(service).some(({ connecting }) => connecting);
    if (isAwaited && status === 'ok') otherWindows.postMessage(service);
    if (status === 'ok') await readCatalog();
    else void domain().fetchCatalog();
    if (hasStopped) return;
    for (const slug of domain().connectingSlugs) if (serviceOf(slug) === service) domain().clearConnecting(slug);
    if (status !== 'ok') return;
    const isMeant = (entry: { slug: string; serverId: string | null }) =>
      serverId ? entry.serverId === serverId : entry.slug === service;
    const entry = domain().catalog.find(isMeant);
    if (entry) probeEntry(domain(), entry);
    if (isAwaited) tellThreads(service);
  });
  return () => {
    hasStopped = true;
    stopWatching();
    stopListening();
    otherWindows.close();
  };
}
