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

/** The listener hears how a sign-in to the service ended in the browser, in whichever window it began. Returns what removes it. */
export function onConnectFlowEnd(slug: string, listener: (isConnected: boolean) => void): () => void {
  return desktopBridge.onMcpOAuthComplete(({ connector, status }) => {
    if (connector === slug) listener(status === 'ok');
  });
}
