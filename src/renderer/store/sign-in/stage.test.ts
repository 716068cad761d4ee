/*
 * Drives a window on an invented machine through sign-in, lockout and an unreachable gateway, and
 * compares the stages it passes. A stage is computed from two stores, the window's own and
 * `policyBricks`, so a watcher subscribes to both. Retries run on a driven clock, so no test waits
 * in real time.
 */
import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { createDrivenClock } from '@vorn/gateway-api/driven-clock';
import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, onTestFinished, test, vi } from 'vitest';
import { policyBricks } from '../session/window-lock';
import { followGatewayReach } from './gateway-reach';
import { selectStage } from './stage';
import { openWindowOnMachine, settled } from './test-machine';

/** Opens a window, and records each stage that it goes through from now on. */
function watchStages() {
  const window = openWindowOnMachine();
  const stage = () => selectStage(window.app(), policyBricks.getState());
  let stages = [stage()];
  // Most updates leave the stage as it is. Comparing with the last entry keeps the list to real
  // changes.
  const look = () => stages.at(-1) !== stage() && stages.push(stage());
  window.store.subscribe(look);
  onTestFinished(policyBricks.subscribe(look));
  const during = async (action: () => unknown) => {
    // The list starts with the stage before the action, so an action that changes nothing gives
    // one entry, not none.
    stages = [stage()];
    await action();
    // Some actions, such as `logout`, return before their work is done.
    await settled();
    return stages;
  };
  return { ...window, during };
}

test('a window goes from one stage to the next as its user signs in, runs out, comes back and leaves', async () => {
  const { app, machine, during } = watchStages();
  expect(await during(app().checkAuth)).toEqual(['checking', 'signedOut']);
  expect(await during(() => app().login(() => {}))).toEqual(['signedOut', 'checking', 'inBrowser', 'loading', 'ready']);
  machine.refusedTokens.add('ada@local');
  expect(await during(refreshAuth)).toEqual(['ready', 'signedOut']);
  machine.refusedTokens.clear();
  // The refusal left the token stored, so accepting it again is enough: no 'inBrowser' this time.
  expect(await during(app().checkAuth)).toEqual(['signedOut', 'loading', 'ready']);
  app().addToast({ title: 'Archived 1 thread', type: 'info' });
  expect(await during(notifyClientRetired)).toEqual(['ready', 'versionRetired']);
  expect(app().toasts).toEqual([]);
  // `selectStage` looks at the account first, so this shows whether or not the version is still
  // locked.
  expect(await during(() => policyBricks.getState().noteAccountDisabled())).toEqual([
    'versionRetired',
    'accountDisabled',
  ]);
  expect((await during(app().logout)).at(-1)).toBe('signedOut');
});

test('a window whose gateway does not answer says so, and is ready once it does', async () => {
  const { app, store, machine, during } = watchStages();
  machine.storedToken = 'ada@local';
  const clock = createDrivenClock();
  onTestFinished(followGatewayReach(store, clock));
  // A rejected fetch says nothing about the token, unlike a 401, which would lead to 'signedOut'.
  const gateway = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await during(app().checkAuth)).toEqual(['checking', 'unreachable']);
  expect(await during(() => clock.advance(10_000))).toEqual(['unreachable']);
  gateway.mockRestore();
  expect(await during(() => clock.advance(10_000))).toEqual(['unreachable', 'loading', 'ready']);
});

test('who has come back by themselves is not signed in once more', async () => {
  const { app, store, machine, during } = watchStages();
  machine.storedToken = 'ada@local';
  const clock = createDrivenClock();
  onTestFinished(followGatewayReach(store, clock));
  const gateway = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  expect((await during(app().checkAuth)).at(-1)).toBe('unreachable');
  gateway.mockRestore();
  expect((await during(() => app().login(() => {}))).at(-1)).toBe('ready');
  // Drops the calls of the login itself. A retry that was still pending would add at least
  // "getAuthToken" below.
  machine.calls.length = 0;
  await during(() => clock.advance(10_000));
  expect(machine.calls).toEqual([]);
});
