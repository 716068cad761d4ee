/*
 * Replaces `navigator.onLine` with a variable that the tests set, and checks the listeners and
 * waits built on it. The chosen gateway is state of the module, so it is read before the first
 * test and put back after each one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getEnvironment, setCachedEnvironment } from './environment';
import { isOnline, subscribeToNetworkState, waitForOnline } from './online';

const ownEnvironment = getEnvironment();
let online: boolean;

/**
 * The variable is set first, because listeners read `navigator.onLine` while the event is being
 * dispatched.
 */
function change(to: boolean) {
  online = to;
  dispatchEvent(new Event(to ? 'online' : 'offline'));
}

beforeEach(() => {
  setCachedEnvironment('dev');
  online = false;
  vi.spyOn(navigator, 'onLine', 'get').mockImplementation(() => online);
});

afterEach(() => {
  setCachedEnvironment(ownEnvironment);
  vi.restoreAllMocks();
});

test('tells of real changes only', () => {
  const heard: boolean[] = [];
  const stop = subscribeToNetworkState((now) => heard.push(now));
  for (const to of [false, true, true, false]) change(to);
  stop();
  change(true);
  expect(heard).toEqual([true, false]);
});

// The network is down at first, so the three changes heard come from choosing the local gateway,
// leaving it, and the network coming up.
test('needs no network for a gateway on this machine, and follows the choice of another', () => {
  const heard: boolean[] = [];
  const stop = subscribeToNetworkState((now) => heard.push(now));
  setCachedEnvironment('local');
  expect(isOnline()).toBe(true);
  setCachedEnvironment('production');
  expect(isOnline()).toBe(false);
  change(true);
  stop();
  expect(heard).toEqual([true, false, true]);
});

test('waits for the network as long as it was told, or until the caller gives up', async () => {
  expect(await waitForOnline(1)).toBe(false);

  // The wait has subscribed by the time the call returns its promise, so the change right after it
  // is not missed.
  const wait = waitForOnline(60_000);
  change(true);
  expect(await wait).toBe(true);
  expect(await waitForOnline(0)).toBe(true);

  change(false);
  const caller = new AbortController();
  const abandoned = waitForOnline(60_000, caller.signal);
  caller.abort();
  await expect(abandoned).rejects.toMatchObject({ name: 'AbortError' });
  await expect(waitForOnline(60_000, caller.signal)).rejects.toMatchObject({ name: 'AbortError' });
});
