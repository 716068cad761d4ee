import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createAppStore } from '../app-state';
import { bindAppStore } from '../bound-app-store';
import { credential } from '../gateway/session-credential';
import { currentRuntime, endSession, onRuntimeChange, startSession, vornStore } from './running-session';

beforeEach(() => {
  bindAppStore(createAppStore());
  vi.stubGlobal('desktopBridge', { getDeviceId: async () => null });
});

afterEach(() => {
  endSession();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('a session ends before the next one begins', () => {
  const heard: (string | null)[] = [];
  const stop = onRuntimeChange((runtime) => {
    heard.push(runtime?.id ?? null);
    expect(currentRuntime()).toBe(runtime);
  });
  expect(() => vornStore()).toThrow('vornStore() read outside a session');
  const first = startSession();
  const second = startSession();
  for (const _ of [1, 2]) endSession();
  stop();
  expect(heard).toEqual([first.id, null, second.id, null]);
});

test('the session leaves to the window what that does under the same name', () => {
  // @ts-expect-error: the window's `archiveThread` also closes the tab and offers to undo.
  const archive = () => vornStore().getState().archiveThread('thread');
  expect(archive).toThrow('outside a session');
});

test('what the gateway did not take from one user is not sent again in the name of the next', async () => {
  const tokens: unknown[] = [];
  vi.stubGlobal('fetch', async (_url: string, { headers }: { headers: Record<string, string> }) => {
    tokens.push(headers.Authorization);
    startSession();
    credential.adopt('of Grace');
    return Response.json(null, { status: 503, headers: { 'retry-after': '0' } });
  });
  credential.adopt('of Ada');
  await startSession().store.getState().setGlobalInstructions('Call me Ada.');
  expect(tokens).toEqual(['Bearer of Ada']);
});

test('a listener that fails keeps no session alive, and nothing from the others', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const failure = new Error('no such screen');
  const heard: unknown[] = [];
  const stops = [
    onRuntimeChange(() => {
      throw failure;
    }),
    onRuntimeChange((runtime) => heard.push(runtime)),
  ];
  const { store } = startSession();
  const dispose = vi.fn();
  store.setState({ dispose });
  endSession();
  for (const stop of stops) stop();
  expect(dispose).toHaveBeenCalledOnce();
  expect(heard).toEqual([expect.objectContaining({ store }), null]);
  expect(log).toHaveBeenCalledWith(expect.any(String), failure);
});
