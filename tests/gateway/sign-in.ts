import { TestClient } from '@vorn/gateway/test-client';
import { createHttpPort } from '@vorn/gateway-api/http-port';
import { createFetchPlatform, RestClient } from '@vorn/gateway-api/rest-client';
import type { RestConfig } from '@vorn/gateway-api/rest-request';

/** A person who is signed in at a gateway: `http` is what the client's functions take, `client` speaks beside them. */
export async function signIn(url: string, person = 0) {
  const client = await TestClient.signIn(url, person);
  const config: RestConfig = {
    baseURL: () => url,
    authToken: () => client.token,
    clientVersion: '1.0.0+test',
    extraHeaders: {},
    waitForOnline: async () => true,
  };
  return { client, config, http: createHttpPort(config, new RestClient(createFetchPlatform(config))) };
}
