/*
 * Starts a window from a saved state and checks that the gateway, the shown threads and the
 * network state follow its store. The tests share one store and run in order: the last one starts
 * the window again, from the state that the earlier ones left.
 */
import { httpURL, setLocalGatewayPort } from '@vorn/gateway-api/environments';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { useStore } from './app-store';
import { boundAppStore } from './bound-app-store';
import { getEnvironment } from './gateway/environment';
import { HOME } from './navigation/pages';
import { createTab } from './navigation/tab';
import { pinnedThreadIds, visibleThreadId } from './session/shown-threads';
import { startWindow } from './start-window';

const setUpdateCohort = vi.fn(async () => {});

beforeAll(() => {
  vi.stubGlobal('desktopBridge', { setUpdateCohort });
  // Has to be in place before `startWindow`: the first test expects this gateway and cohort to be
  // in use.
  localStorage.setItem('vorn:store', '{"version":10,"state":{"environment":"dev","updateCohort":"staging"}}');
  startWindow();
});
afterAll(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('the window goes on as it was left, and what depends on it follows its store', () => {
  expect(boundAppStore()).toBe(useStore);
  expect(setUpdateCohort.mock.calls).toEqual([['staging']]);
  expect(getEnvironment()).toBe('dev');
  useStore.setState({ environment: 'production' });
  expect(getEnvironment()).toBe('production');

  const pages = [{ type: 'thread', id: 't1' }, { type: 'newThread' }, { type: 'thread', id: 't2' }] as const;
  useStore.setState({ tabs: pages.map(createTab), currentThreadId: 't3', appView: null });
  // The new-thread tab has no id to give, while 't3' counts as the current thread although no tab
  // holds it.
  expect(pinnedThreadIds()).toEqual(['t1', 't2', 't3']);
  const focus = vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  expect(visibleThreadId()).toBe('t3');
  // A thread is visible only with no `appView` over it and the focus on the document. Each
  // condition is broken alone, so `appView` is reset before the focus goes.
  useStore.setState({ appView: HOME });
  expect(visibleThreadId()).toBeNull();
  useStore.setState({ appView: null });
  focus.mockReturnValue(false);
  expect(visibleThreadId()).toBeNull();
});

test('the window knows when the network is gone', () => {
  expect(useStore.getState().networkOnline).toBe(true);
  // The event carries no state of its own, so `navigator.onLine` has to change before it is
  // dispatched.
  const online = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  dispatchEvent(new Event('offline'));
  expect(useStore.getState().networkOnline).toBe(false);
  online.mockReturnValue(true);
  dispatchEvent(new Event('online'));
  expect(useStore.getState().networkOnline).toBe(true);
});

test('a build that is started with a gateway uses that one, and never shows it the sign-in of another', () => {
  const address = location.href;
  const deleteAuthToken = vi.fn(async () => {});
  // `setEnvironment` calls `.catch` on what `cancelPkceLogin` returns, so the stub must return a
  // promise.
  const others = { cancelPkceLogin: async () => {}, setToolboxConfig: async () => {} };
  vi.stubGlobal('desktopBridge', { setUpdateCohort, deleteAuthToken, ...others });
  // Changes the query without loading the page again, which would end the test.
  history.replaceState(null, '', '?gateway-port=18080&own-gateway=1');
  startWindow();
  expect(httpURL(getEnvironment())).toBe('http://127.0.0.1:18080');
  // The first test left the store at 'production', so this is a change of gateway, and the stored
  // token has to go.
  expect(useStore.getState().environment).toBe('local');
  expect(deleteAuthToken).toHaveBeenCalledOnce();
  history.replaceState(null, '', address);
  setLocalGatewayPort(8080);
});
