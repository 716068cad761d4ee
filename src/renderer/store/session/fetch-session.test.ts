import { onAuthRefresh } from '@vorn/gateway-api/auth-refresh';
import { httpURL } from '@vorn/gateway-api/environments';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setCachedEnvironment } from '../gateway/environment';
import { fetchSession } from './fetch-session';

const requests: { url: string; headers: HeadersInit | undefined }[] = [];

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  requests.length = 0;
});

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([
  [200, { user: { id: 'u1' }, client: {} }, 'ok'],
  [200, { user: 'me' }, 'unreachable'],
  [401, { detail: { code: 'UNAUTHORIZED', message: 'No', retryable: false } }, 'invalid'],
  [403, null, 'invalid'],
  [404, null, 'unreachable'],
])('an answer %s %j means that the token is: %s', async (status, body, state) => {
  const refresh = vi.fn();
  onAuthRefresh(refresh);
  vi.stubGlobal('fetch', async (url: string, { headers }: RequestInit) => {
    requests.push({ url, headers });
    return Response.json(body, { status });
  });
  setCachedEnvironment('dev');
  expect(await fetchSession('token')).toMatchObject({ state });
  expect(requests).toEqual([
    {
      url: `${httpURL('dev')}/api/session`,
      headers: {
        Authorization: 'Bearer token',
        'X-Vorn-Client-Version': __VORN_CLIENT_VERSION__,
        'X-Vorn-Desktop-Scheme': 'vorn-dev',
      },
    },
  ]);
  expect(refresh).not.toHaveBeenCalled();
  expect(console.error).toHaveBeenCalledTimes(state === 'ok' ? 0 : 1);
});
