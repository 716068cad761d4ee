/*
 * Checks how calls to a device end when their caller or their user is gone. A null device goes
 * through the desktop bridge and a named one through `fetch`, and both are stubbed here.
 */
import { fsList, fsMkdir } from '@vorn/toolbox-protocol/files';
import { afterEach, expect, test, vi } from 'vitest';
import { credential } from '../gateway/session-credential';
import { endSession, startSession } from '../session/running-session';
import { installDeviceOps } from './device-ops';

// The session and the stubbed globals outlive a test, so both are cleared.
afterEach(() => {
  endSession();
  vi.unstubAllGlobals();
});

test('a listing of this machine that is no longer wanted is cancelled there, once', async () => {
  // Never settles, so only the abort can end the listing.
  const toolboxInvoke = vi.fn((_request: { id: string }) => new Promise(() => {}));
  const toolboxInvokeCancel = vi.fn();
  vi.stubGlobal('desktopBridge', { toolboxInvoke, toolboxInvokeCancel, hasToolboxModule: true });
  installDeviceOps(() => ({ deviceId: null, workdir: null }));

  const leaving = new AbortController();
  const listing = fsList(null, { path: '.' }, leaving.signal);
  leaving.abort();
  await expect(listing).rejects.toMatchObject({ name: 'AbortError' });
  expect(toolboxInvokeCancel.mock.calls).toEqual([[toolboxInvoke.mock.calls[0]?.[0].id]]);

  // The signal is already aborted, so the call must reject without reaching the bridge again.
  await expect(fsList(null, { path: '.' }, leaving.signal)).rejects.toMatchObject({ name: 'AbortError' });
  expect(toolboxInvoke).toHaveBeenCalledOnce();
});

test('what one user asked of a device is not repeated in the name of the next', async () => {
  vi.stubGlobal('desktopBridge', { getDeviceId: async () => null });
  const tokens: unknown[] = [];
  // The user changes while the request is in flight. The 503 allows a retry at once, which would
  // add a third token below.
  vi.stubGlobal('fetch', async (_url: string, { headers }: { headers: Record<string, string> }) => {
    tokens.push(headers.Authorization);
    startSession();
    credential.adopt('of Grace');
    return Response.json(null, { status: 503, headers: { 'retry-after': '0' } });
  });
  installDeviceOps(() => ({ deviceId: null, workdir: null }));
  startSession();
  credential.adopt('of Ada');
  await expect(fsList('b', { path: '.' })).rejects.toMatchObject({ name: 'AbortError' });
  // Begun under the second user, this gets the plain 503 after a single request.
  await expect(fsMkdir('b', { path: 'new' })).rejects.toMatchObject({ status: 503 });
  expect(tokens).toEqual(['Bearer of Ada', 'Bearer of Grace']);
});
