import { httpURL } from '@vorn/gateway-api/environments';
import { createHttpPort } from '@vorn/gateway-api/http-port';
import { createFetchPlatform, RestClient } from '@vorn/gateway-api/rest-client';
import type { RestConfig } from '@vorn/gateway-api/rest-request';
import { waitForOnline } from './connectivity';
import { getEnvironment } from './environment';
import { logCall } from './http-call-log';
import { credential } from './session-credential';

/** The window's way to the gateway, for all of its sessions. */
export const restConfig: RestConfig = {
  baseURL: () => httpURL(getEnvironment()),
  authToken: credential.current,
  clientVersion: __CLIENT_VERSION__,
  extraHeaders: { 'X-Vorn-Desktop-Scheme': 'vorn' },
  onCall: logCall,
  waitForOnline,
};

export const restClient = new RestClient(createFetchPlatform(restConfig));

export const http = createHttpPort(restConfig, restClient);
