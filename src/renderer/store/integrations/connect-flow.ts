import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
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
 * the service is connected. Threads in other windows hear of it from this one. Returns what ends this.
 */
export function followConnectFlows({ getState: domain }: VornStore): () => void {
  const serviceOf = (slug: string) => domain().connectorTypeBySlug.get(slug) ?? slug;
  const promptsFor = (service: string) =>
    [...domain().pendingPromptsByThread.values()].flatMap((prompt) =>
      prompt.kind === 'integration_connect' && prompt.content.slug === service ? prompt : [],
    );
  // a catalog that was read meanwhile ends the one, but not the other
  const isConnecting = (service: string) =>
    [...domain().connectingSlugs].some((slug) => serviceOf(slug) === service) ||
    promptsFor(service).some(({ connecting }) => connecting);

  async function tellThreads(service: string) {
    await domain().fetchCatalog();
    if (!domain().catalog.some(({ slug, connected }) => slug === service && connected)) return;
    for (const { threadId } of promptsFor(service)) {
      if (findThreadById(domain(), threadId)?.archived) continue;
      void domain().respondToConnectIntegration(threadId, 'connected');
    }
  }

  const otherWindows = new BroadcastChannel('vorn:connected');
  otherWindows.addEventListener('message', ({ data: service }) => void tellThreads(service));
  const stopListening = desktopBridge.onMcpOAuthComplete(async ({ connector, status }) => {
    const service = serviceOf(connector);
    if (status !== 'ok' || !isConnecting(service)) return;
    otherWindows.postMessage(service);
    await tellThreads(service);
  });
  return () => {
    stopListening();
    otherWindows.close();
  };
}
