import type { Connectivity } from '@vorn/client-core/transport/connectivity';
import { getDefaultEnvironment, httpURL, threadFeedWSURL, wsBaseURL } from '@vorn/gateway-api/environments';
import { createFetchPlatform, type HttpMethod, type RestCallOptions, RestClient } from '@vorn/gateway-api/rest-client';

const environment = getDefaultEnvironment();

/** A gateway that says nothing for so long counts as out of reach. */
const ANSWER_TIMEOUT_MS = 20_000;

export const gatewayURL = () => httpURL(environment);

export const connectivity: Connectivity = {
  isOnline: () => navigator.onLine,
  onOnlineChange(listener) {
    const change = () => listener(navigator.onLine);
    addEventListener('online', change);
    addEventListener('offline', change);
    return () => {
      removeEventListener('online', change);
      removeEventListener('offline', change);
    };
  },
  onResume: (listener) => desktopBridge.onPowerResume(listener),
};

/** The gateway, as the holder of one token sees it. */
export function createGateway(token: string) {
  const client = new RestClient(
    createFetchPlatform({
      baseURL: gatewayURL,
      authToken: () => token,
      clientVersion: __CLIENT_VERSION__,
      extraHeaders: { 'X-Vorn-Desktop-Scheme': 'vorn' },
      waitForOnline: async () => connectivity.isOnline(), // whoever calls from here tries again by itself
    }),
  );
  return {
    token,
    json: (method: HttpMethod, path: string, body?: unknown, options?: RestCallOptions) =>
      client.json(method, path, body, { signal: AbortSignal.timeout(ANSWER_TIMEOUT_MS), ...options }),
    feedURL: (threadId: string) => threadFeedWSURL(environment, threadId),
  };
}
export type Gateway = ReturnType<typeof createGateway>;

/** Makes this machine one of the user's devices; null ends that. */
export async function shareMachine(token: string | null) {
  try {
    await desktopBridge.setToolboxConfig({ gatewayWsUrl: token && wsBaseURL(environment), token });
  } catch (error) {
    console.error('[workbench] the toolbox could not be set up', error);
  }
}
