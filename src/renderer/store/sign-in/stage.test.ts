import { refreshAuth } from '@vorn/gateway-api/auth-refresh';
import { notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, onTestFinished, test, vi } from 'vitest';
import { policyBricks } from '../session/policy-bricks';
import { selectStage } from './stage';
import { openWindowOnMachine, settled } from './test-machine';

/** Opens a window, and records each stage that it goes through from now on. */
function watchStages() {
  const window = openWindowOnMachine();
  const stage = () => selectStage(window.app(), policyBricks.getState());
  let stages = [stage()];
  const look = () => stages.at(-1) !== stage() && stages.push(stage());
  window.store.subscribe(look);
  onTestFinished(policyBricks.subscribe(look));
  const during = async (action: () => unknown) => {
    stages = [stage()];
    await action();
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
  expect(await during(app().checkAuth)).toEqual(['signedOut', 'loading', 'ready']);
  app().addToast({ title: 'Archived 1 thread', type: 'info' });
  expect(await during(notifyClientRetired)).toEqual(['ready', 'versionRetired']);
  expect(app().toasts).toEqual([]);
  expect(await during(() => policyBricks.getState().noteAccountDisabled())).toEqual([
    'versionRetired',
    'accountDisabled',
  ]);
  expect((await during(app().logout)).at(-1)).toBe('signedOut');
});

test('a window whose gateway does not answer keeps the stored sign-in for the next try', async () => {
  const { app, machine, during } = watchStages();
  machine.storedToken = 'ada@local';
  const gateway = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await during(app().checkAuth)).toEqual(['checking', 'signedOut']);
  gateway.mockRestore();
  expect(await during(() => app().login(() => {}))).toEqual(['signedOut', 'checking', 'loading', 'ready']);
});
