import { abortError } from '@vorn/gateway-api/abort';
import { httpURL } from '@vorn/gateway-api/environments';
import { createHttpPort, type HttpPort } from '@vorn/gateway-api/http-port';
import { createFetchPlatform, RestClient, type RestConfig } from '@vorn/gateway-api/rest-client';
import { getEnvironment } from './environment';
import { logCall } from './http-call-log';
import { waitForOnline } from './online';
import { reachability } from './reachability';
import { credential } from './session-credential';

/** How the window's own requests reach the gateway. */
export const restConfig: RestConfig = {
  baseURL: () => httpURL(getEnvironment()),
  authToken: credential.current,
  clientVersion: __VORN_CLIENT_VERSION__,
  extraHeaders: { 'X-Vorn-Desktop-Scheme': __LINK_SCHEME__ },
  onCall(call) {
    logCall(call);
    reachability.noteCall(call);
  },
  waitForOnline,
};

export const restClient = new RestClient(createFetchPlatform(restConfig));

/** Like `restConfig`, for a session. After its end, nothing is sent or repeated: the token may be another user's by then. */
export function createSessionRest(isOver: () => boolean) {
  const config: RestConfig = {
    ...restConfig,
    authToken() {
      if (isOver()) throw abortError();
      return credential.current();
    },
  };
  return { config, client: new RestClient(createFetchPlatform(config)) };
}

export function createSessionHttp(isOver: () => boolean): HttpPort {
  const { config, client } = createSessionRest(isOver);
  return createHttpPort(config, client);
}
