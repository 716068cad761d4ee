import { statusOf } from '@vorn/gateway-api/http-error';
import { createFetchPlatform, RestClient } from '@vorn/gateway-api/rest-client';
import { classifyProbeStatus, type SessionProbe, sessionInfo } from '@vorn/gateway-api/session';
import { logHttpError } from '../gateway/log-http-error';
import { restConfig } from '../gateway/rest';

/** Asks the gateway whether the token is valid, and whose it is. */
export async function fetchSession(token: string): Promise<SessionProbe> {
  const client = new RestClient(createFetchPlatform({ ...restConfig, authToken: () => token }));
  try {
    const session = await sessionInfo.get({
      // A refused token is a result here, and must not start a refresh.
      json: (method, path, body) => client.json(method, path, body, { skipAuthRefresh: true }),
    });
    return { state: 'ok', session };
  } catch (error) {
    logHttpError('fetchSession', error);
    const isRefused = classifyProbeStatus(statusOf(error) ?? 0) === 'invalid';
    return { state: isRefused ? 'invalid' : 'unreachable' };
  }
}
