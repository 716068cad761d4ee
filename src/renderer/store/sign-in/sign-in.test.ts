import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, test, vi } from 'vitest';
import { api } from '../gateway/api';
import { credential } from '../gateway/session-credential';
import { currentRuntime, vornStore } from '../session/running-session';
import { isWindowLocked } from '../session/window-lock';
import { openWindowOnMachine, refusal, settled } from './test-machine';

type TestWindow = ReturnType<typeof openWindowOnMachine>;

const userId = () => currentRuntime()?.store.getState().user?.id;

/** Does something while the answer to the call with that number is on its way. Returns whether there was such a call. */
function interrupt({ machine }: TestWindow, moment: number, action: () => unknown) {
  let count = 0;
  machine.meanwhile = () => {
    count += 1;
    if (count === moment) action();
  };
  return () => count >= moment;
}

test.each([
  ['a start', 'ada@local', ({ app }: TestWindow) => app().checkAuth()],
  ['a sign-in', null, ({ app }: TestWindow) => app().login(() => {})],
  ['a sign-in after one that ran out', 'old@local', ({ app }: TestWindow) => app().login(() => {})],
])('whoever leaves during %s is signed out, whatever was on its way', async (_, storedToken, enter) => {
  for (const leave of ['logout', 'setEnvironment'] as const) {
    for (let moment = 1; ; moment++) {
      const window = openWindowOnMachine();
      const { app, machine } = window;
      machine.storedToken = storedToken;
      machine.refusedTokens.add('old@local');
      const wasInterrupted = interrupt(window, moment, () => app()[leave]('dev'));
      await enter(window);
      await settled();
      const isSignedIn = {
        runtime: currentRuntime() !== null,
        shown: app().isAuthenticated,
        token: credential.current(),
        storedToken: machine.storedToken,
        toolbox: machine.toolbox?.token,
        told: machine.signOuts,
      };
      const strays = machine.strayTokens;
      await window.close();
      if (!wasInterrupted()) {
        expect(isSignedIn).toMatchObject({ runtime: true, shown: true, token: 'ada@local', storedToken: 'ada@local' });
        expect(moment).toBeGreaterThan(2);
        break;
      }
      const signedOut = {
        runtime: false,
        shown: false,
        token: null,
        storedToken: null,
        toolbox: null,
        told: ['local'],
      };
      expect({ leave, moment, ...isSignedIn }).toEqual({ leave, moment, ...signedOut });
      expect(strays).toEqual([]);
    }
  }
});

test.each([
  ['another check', ({ app }: TestWindow) => app().checkAuth()],
  ['another sign-in', ({ app }: TestWindow) => app().login(() => {})],
  [
    'a sign-in of somebody else, at another window,',
    ({ machine }: TestWindow) => {
      machine.storedToken = 'grace@local';
      machine.refusedTokens.add('ada@local');
      return refreshAuth();
    },
  ],
  ['a sign-out at another window', ({ signOutElsewhere }: TestWindow) => signOutElsewhere('local')],
])('%s during a start or a sign-in leaves the window signed in or out, and nothing between', async (_, action) => {
  for (const enter of ['checkAuth', 'login'] as const) {
    for (let moment = 1; ; moment++) {
      const window = openWindowOnMachine();
      const { app, machine } = window;
      if (enter === 'login') await app().checkAuth();
      else machine.storedToken = 'ada@local';
      const wasInterrupted = interrupt(window, moment, () => action(window));
      await app()[enter](() => {});
      await settled();
      const token = credential.current();
      const { isAuthenticated, initialDataLoaded } = app();
      const state = { moment, user: userId(), isAuthenticated, toolbox: machine.toolbox?.token };
      await window.close();
      expect(state).toEqual({
        moment,
        user: token?.replace('@local', ''),
        isAuthenticated: token !== null,
        toolbox: token,
      });
      expect(initialDataLoaded || !isAuthenticated).toBe(true);
      if (!wasInterrupted()) break;
    }
  }
});

async function openSignedIn() {
  const window = openWindowOnMachine();
  window.machine.storedToken = 'ada@local';
  await window.app().checkAuth();
  return window;
}

test('a start whose calls are refused at first comes to its end, and loads once', async () => {
  const window = openWindowOnMachine();
  const { app, machine } = window;
  machine.storedToken = 'ada@local';
  const answers = [refusal()];
  machine.answers.set('GET /api/devices', () => answers.shift() ?? Response.json({ devices: [] }));
  await app().checkAuth();
  expect(app()).toMatchObject({ isAuthenticated: true, initialDataLoaded: true });
  await settled();
  expect(machine.calls.filter((call) => call.startsWith('GET /api/devices'))).toHaveLength(2);
  expect(machine.calls.filter((call) => call.startsWith('GET /api/usage'))).toHaveLength(1);
});

test('a start comes to its end though the gateway never says what the first screen can do without', async () => {
  const { app, machine } = openWindowOnMachine();
  machine.storedToken = 'ada@local';
  const silent = /usage|models|settings|dashboard|devices/;
  machine.meanwhile = (call) => (silent.test(call) ? new Promise(() => {}) : undefined);
  await app().checkAuth();
  expect(app()).toMatchObject({ isAuthenticated: true, initialDataLoaded: true });
});

test.each([
  ['ada', 'Dear Grace', ['Update ready', 'Not understood']],
  ['grace', '', ['Update ready']],
])(
  'after a sign-in that ran out, %s finds in the composer: "%s", and the notices %j',
  async (person, draft, notices) => {
    const { app, machine } = await openSignedIn();
    app().setInputDraft('home', 'Dear Grace');
    app().addToast({ title: 'Archived 1 thread', type: 'info' });
    app().addToast({ title: 'Update ready', type: 'info', outlivesSession: true });
    app().addToast({ title: 'Not understood', type: 'error', holds: 'What you dictated' });
    machine.refusedTokens.add('ada@local');
    await refreshAuth();
    expect([app().isAuthenticated, currentRuntime(), machine.toolbox?.token]).toEqual([false, null, null]);

    machine.person = person;
    machine.meanwhile = (call) => call === 'pkceLogin' && machine.refusedTokens.clear();
    const progress = vi.fn();
    expect(await app().login(progress)).toEqual({ success: true });
    expect(progress.mock.calls).toEqual([['Waiting for browser login...']]);
    expect(app()).toMatchObject({ isAuthenticated: true, initialDataLoaded: true });
    expect([userId(), app().inputDraft('home')]).toEqual([person, draft]);
    expect(app().toasts.map(({ title }) => title)).toEqual(notices);
  },
);

test('who signed in at another window gets a session of their own, and sends nothing of the one before', async () => {
  const { app, machine } = await openSignedIn();
  const first = currentRuntime();
  await refreshAuth();
  expect(currentRuntime()).toBe(first);

  app().setInputDraft('home', 'Dear Grace');
  machine.storedToken = 'grace@local';
  machine.refusedTokens.add('ada@local');
  await first?.store.getState().setDefaultModel('ada');
  await settled();
  expect(userId()).toBe('grace');
  expect(app()).toMatchObject({ isAuthenticated: true, initialDataLoaded: true, inputDrafts: {} });
  expect(machine.calls.filter((call) => /^(PUT|PATCH|POST) /.test(call))).toEqual([
    expect.stringMatching(/ as ada@local$/),
  ]);
});

test.each([
  ['local', null, null],
  ['local', 'grace@local', null],
  ['dev', 'grace@dev', 'ada'],
] as const)('after a sign-out at another window (%s, next: %s), this one shows: %s', async (gateway, next, user) => {
  const { app, machine, signOutElsewhere } = await openSignedIn();
  app().setInputDraft('home', 'Dear Grace');
  signOutElsewhere(gateway, next);
  await settled();
  expect([userId() ?? null, app().isAuthenticated, credential.current() !== null]).toEqual([user, !!user, !!user]);
  expect(app().inputDraft('home')).toBe(user ? 'Dear Grace' : '');
  expect([machine.storedToken, machine.toolbox?.token]).toEqual([next, next]);
});

test('a window that has not heard of a sign-out at another one ends with its next check', async () => {
  const { app, machine } = await openSignedIn();
  machine.storedToken = null;
  await refreshAuth();
  expect(app().isAuthenticated).toBe(false);
  expect([currentRuntime(), credential.current(), machine.toolbox?.token]).toEqual([null, null, null]);

  machine.storedToken = 'grace@local'; // valid only at the other gateway
  await expect(api.devices.list()).rejects.toMatchObject({ status: 401 });
  expect([currentRuntime(), credential.current()]).toEqual([null, null]);
});

test('a window at another gateway neither uses nor deletes the sign-in of this one, and the other way round', async () => {
  const { app, machine } = await openSignedIn();
  const signInElsewhere = () => {
    localStorage.setItem('vorn:sign-in-environment', 'dev');
    machine.storedToken = 'grace@dev';
  };
  signInElsewhere();
  await refreshAuth();
  expect([userId(), app().isAuthenticated]).toEqual(['ada', true]);
  app().logout();
  await app().checkAuth();
  expect([app().isAuthenticated, machine.storedToken]).toEqual([false, 'grace@dev']);

  await app().login(() => {});
  expect([userId(), machine.storedToken]).toEqual(['ada', 'ada@local']);
  signInElsewhere();
  app().setEnvironment('dev');
  await app().checkAuth();
  expect(userId()).toBe('grace');
  expect(machine.strayTokens).toEqual([]);
});

test('a token that cannot be deleted is told of, and brings nobody back', async () => {
  const { app, machine } = await openSignedIn();
  machine.canDeleteToken = false;
  app().logout();
  expect([app().isAuthenticated, currentRuntime()]).toEqual([false, null]);
  await expect.poll(() => app().toasts).toMatchObject([{ type: 'error', sticky: true }]);

  await expect(api.devices.list()).rejects.toMatchObject({ status: 401 });
  await app().checkAuth();
  expect([app().isAuthenticated, credential.current()]).toEqual([false, null]);
  machine.person = 'grace';
  await app().login(() => {});
  expect(userId()).toBe('grace');
});

test('a gateway that does not answer signs nobody out, and the stored token is tried again', async () => {
  const { app, machine } = openWindowOnMachine();
  machine.storedToken = 'ada@local';
  const answer = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(null, { status: 418 }));
  await app().checkAuth();
  expect([app().isAuthenticated, machine.storedToken]).toEqual([false, 'ada@local']);
  answer.mockRestore();

  await app().login(() => {});
  expect(machine.calls).not.toContain('pkceLogin');
  vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json(null, { status: 418 }));
  const rearm = vi.spyOn(vornStore().getState(), 'rearmTransport');
  await app().checkAuth();
  expect(app().isAuthenticated).toBe(true);
  expect(rearm).toHaveBeenCalled(); // refused sockets have to connect again
});

test.each([
  [
    { success: false, error: 'Login timed out. Try again.' },
    { success: false, error: 'Login timed out. Try again.' },
  ],
  [
    { success: false, error: '' },
    { success: false, error: 'Login failed' },
  ],
  [
    { success: false, error: 'Cancelled', cancelled: true },
    { success: false, error: 'Cancelled', cancelled: true },
  ],
  [{ success: false, error: 'No', code: 'ACCOUNT_DISABLED' }, { success: true }],
] as const)('the browser says %j, and the sign-in %j', async (loginResult, result) => {
  const { app, machine } = openWindowOnMachine();
  machine.loginResult = loginResult;
  expect(await app().login(() => {})).toEqual(result);
  expect(isWindowLocked()).toBe(result.success);
  expect(currentRuntime()).toBeNull();
  app().logout();
  expect(isWindowLocked()).toBe(false);
});

test('a version that the gateway no longer serves loses its sockets and its device until the user leaves', async () => {
  const { app, machine } = await openSignedIn();
  const suspend = vi.spyOn(vornStore().getState(), 'suspendTransport');
  const before = machine.calls.length;
  notifyClientRetired();
  await settled();
  expect(suspend).toHaveBeenCalled();
  expect(machine.toolbox).toEqual({ gatewayWsUrl: null, token: null });
  expect(machine.calls.slice(before)).toEqual(['GET /api/session as ada@local']); // may name the required version
  await refreshAuth();
  expect(machine.toolbox?.token).toBeNull();
  app().logout();
  expect([isWindowLocked(), app().isAuthenticated]).toEqual([false, false]);
});
