import type { McpOAuthComplete } from '@vorn/shared/bridge';
import type { ShellWindow } from '@vorn/shell/shell';
import { PROTOCOL_SCHEME } from '../app-identity';
import { emit } from '../bridge';

export interface DeepLinkPorts {
  handleSignInCallback(url: string): void;
  windows(): ShellWindow[];
  /** Focuses a window, or opens one. */
  summonWindow(): Promise<ShellWindow>;
}

/** Returns a function that handles links of the application's scheme, however the operating system delivers them. */
export function createDeepLinkHandler({ handleSignInCallback, windows, summonWindow }: DeepLinkPorts) {
  return (link: string) => {
    if (!link.startsWith(`${PROTOCOL_SCHEME}://`)) return;
    if (!URL.canParse(link)) {
      console.warn('[deep-link] unparseable url');
      return;
    }
    const { protocol, host, pathname, searchParams } = new URL(link);
    console.info(`[deep-link] ${protocol}//${host}${pathname}`); // the query may hold the sign-in code

    const target = `${host}${pathname}`;
    if (host === 'callback') {
      handleSignInCallback(link);
      const [first] = windows();
      if (first) bringForward(first);
    } else if (target === 'oauth/complete') {
      for (const window of windows()) {
        emit(window, 'onMcpOAuthComplete', mcpOAuthComplete(searchParams));
        bringForward(window);
      }
    } else if (target === 'billing/complete') {
      summonWindow().then((window) => emit(window, 'onBillingReturn'), warnOfWindow);
    }
  };
}

function mcpOAuthComplete(query: URLSearchParams): McpOAuthComplete {
  return {
    status: query.get('status') ?? 'unknown',
    serverId: query.get('server_id') ?? '',
    connector: query.get('connector') ?? '',
    message: query.get('message') ?? '',
  };
}

export function bringForward(window: ShellWindow) {
  window.focus().catch(warnOfWindow);
}

function warnOfWindow(error: Error) {
  console.warn('[deep-link] no window to bring forward:', error.message);
}
