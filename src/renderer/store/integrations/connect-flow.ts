import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { useStore } from '../app-store';

/** Sends the user on to the service's sign-in page in their browser, when the gateway has named one. */
export async function openConnectFlow({ authorizeUrl }: { authorizeUrl: string | null }) {
  if (!authorizeUrl) return;
  try {
    await desktopBridge.openExternal(authorizeUrl);
  } catch {
    useStore.getState().addToast({
      title: 'Your browser did not open',
      description: `Go on at ${authorizeUrl}`,
      type: 'error',
      sticky: true,
    });
  }
}

/**
 * Tells the agent in every thread that waits for a service once the user has connected it. Any site can open the link
 * that ends a sign-in: it counts only while one runs that this window has begun, and the gateway's catalog says whether
 * the service is connected. Returns what ends this.
 */
export function followConnectFlows({ getState: domain }: VornStore): () => void {
  const promptsFor = (service: string) =>
    [...domain().pendingPromptsByThread.values()].flatMap((prompt) =>
      prompt.kind === 'integration_connect' && prompt.content.slug === service ? prompt : [],
    );

  return desktopBridge.onMcpOAuthComplete(async ({ connector, status }) => {
    // a catalog that was read meanwhile ends the one, but not the other
    const isRunning =
      domain().connectingSlugs.has(connector) || promptsFor(connector).some(({ connecting }) => connecting);
    if (status !== 'ok' || !isRunning) return;
    await domain().fetchCatalog();
    if (!isConnected(domain().catalog, connector)) return;
    for (const { threadId } of promptsFor(connector)) {
      if (findThreadById(domain(), threadId)?.archived) continue;
      void domain().respondToConnectIntegration(threadId, 'connected');
    }
  });
}

/** Whether the slug is that of a connected service, or of one of its accounts. */
function isConnected(catalog: readonly CatalogEntry[], slug: string) {
  return catalog.some(
    (entry) => (entry.connected && entry.slug === slug) || entry.instances.some((account) => account.slug === slug),
  );
}
