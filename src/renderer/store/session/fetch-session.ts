import { statusOf } from '@vorn/gateway-api/http-error';
import type { HttpPort } from '@vorn/gateway-api/http-port';
import { classifyProbeStatus, type SessionProbe, sessionInfo } from '@vorn/gateway-api/session';
import { logHttpError } from '../gateway/log-http-error';
import { restClient } from '../gateway/rest';

/** A refused token is what is to be found out. */
const withoutAuthRefresh: Pick<HttpPort, 'json'> = {
  json: (method, path, body) => restClient.json(method, path, body, { skipAuthRefresh: true }),
};

/** Asks the gateway what the token is worth. */
export async function fetchSession(): Promise<SessionProbe> {
  try {
    return { state: 'ok', session: await sessionInfo.get(withoutAuthRefresh) };
  } catch (error) {
    logHttpError('fetchSession', error);
    const isRefused = classifyProbeStatus(statusOf(error) ?? 0) === 'invalid';
    return { state: isRefused ? 'invalid' : 'unreachable' };
  }
}
