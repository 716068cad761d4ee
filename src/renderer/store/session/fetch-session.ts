import { statusOf } from '@vorn/gateway-api/http-error';
import { classifyProbeStatus, type SessionProbe, SessionSchema } from '@vorn/gateway-api/session';
import { logHttpError } from '../gateway/log-http-error';
import { restClient } from '../gateway/rest';

/** Asks the gateway what the token is worth. */
export async function fetchSession(): Promise<SessionProbe> {
  try {
    const json = await restClient.json('GET', '/api/session', undefined, { skipAuthRefresh: true });
    return { state: 'ok', session: SessionSchema.parse(json) };
  } catch (error) {
    logHttpError('fetchSession', error);
    const isRefused = classifyProbeStatus(statusOf(error) ?? 0) === 'invalid';
    return { state: isRefused ? 'invalid' : 'unreachable' };
  }
}
