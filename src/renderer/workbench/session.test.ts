/*
 * Runs the sign-in check against a stubbed bridge and gateway, and tests what becomes of the
 * running session. Each test starts a session, changes what the stubs answer, and triggers the
 * check again through `refreshAuth`.
 */
import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { currentRuntime, endSession } from '../store/session/running-session';
import { start } from './session';

afterEach(() => {
  // Comes first, so that the session ends while the stubs still stand.
  endSession();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * The stubs read both variables at call time, so a test can change them after `start`.
 */
let storedToken: string;
let sessionStatus: number;

beforeEach(() => {
  storedToken = 'ada';
  sessionStatus = 200;
  vi.spyOn(console, 'error').mockReturnValue();
  vi.stubGlobal('desktopBridge', {
    getAuthToken: async () => storedToken,
    getDeviceId: async () => null,
    setToolboxConfig: async () => {},
    onPowerResume: () => () => {},
  });
  vi.stubGlobal('location', { href: 'https://ui.vorn.invalid/' });
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('removeEventListener', () => {});
  vi.stubGlobal('navigator', { onLine: false });
  // The token doubles as the user's id: "Bearer grace" yields a user "grace". Other addresses get
  // a 404.
  vi.stubGlobal('fetch', async (url: string, { headers }: { headers: Record<string, string> }) =>
    url.endsWith('/api/session')
      ? Response.json(
          { user: { id: headers.Authorization?.replace('Bearer ', '') }, client: {} },
          { status: sessionStatus },
        )
      : Response.json(null, { status: 404 }),
  );
});

test('who signed in at another window gets a session of their own', async () => {
  await start();
  const first = currentRuntime();
  await refreshAuth();
  // Same token, same user: the check must keep the very same runtime.
  expect(currentRuntime()).toBe(first);

  storedToken = 'grace';
  await refreshAuth();
  expect(currentRuntime()).not.toBe(first);
  expect(first?.store.getState().user?.id).toBe('ada');
  expect(currentRuntime()?.store.getState().user?.id).toBe('grace');
});

test('sockets that were refused come back although the gateway could not say whether the sign-in holds', async () => {
  await start();
  const state = currentRuntime()?.store.getState();
  // Spied on only after `start`, so calls made during the start do not count.
  const rearm = state && vi.spyOn(state, 'rearmTransport');
  sessionStatus = 418;
  await refreshAuth();
  expect(rearm).toHaveBeenCalled();
});
