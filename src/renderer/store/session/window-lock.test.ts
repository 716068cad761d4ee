/*
 * Drives the window's lock through the gateway's lockout signals and through the lowest version a
 * session names. Each test makes its own store with a listener that logs what is announced, then
 * compares state and log.
 */
import { notifyAccountDisabled, notifyClientRetired } from '@vorn/gateway-api/lockout-signals';
import { expect, test } from 'vitest';
import { createPolicyBricks } from './window-lock';

function create() {
  const bricks = createPolicyBricks('1.5.0+abc');
  const announced: string[] = [];
  bricks.onBrick((brick) => announced.push(brick));
  return { announced, state: bricks.getState };
}

test('a lockout learns the wanted version from a later refusal, and is announced once', () => {
  const { announced, state } = create();
  notifyClientRetired();
  // The signal named no version of this build, so the one given to createPolicyBricks stands in.
  expect(state().clientLockout).toEqual({ minVersion: null, currentVersion: '1.5.0+abc' });
  notifyClientRetired({ min_version: '2.0.0', current_version: '1.5.0' });
  // Changes nothing: once a minimum is known, later refusals are ignored, so 2.0.0 stays.
  notifyClientRetired({ min_version: '3.0.0' });
  notifyClientRetired();
  expect(state().clientLockout).toEqual({ minVersion: '2.0.0', currentVersion: '1.5.0' });
  // The second call sets true over true, which the listener doesn't take for a new lock.
  for (const _ of [1, 2]) notifyAccountDisabled();
  expect(announced).toEqual(['clientRetired', 'accountDisabled']);

  state().clear();
  expect(state()).toMatchObject({ clientLockout: null, accountDisabled: false });
  // Clearing makes the next refusal a new lock, hence a third announcement.
  notifyClientRetired();
  expect(announced).toHaveLength(3);
});

// Only a higher version in full form locks: 1.5.1 is above 1.5.0, while an equal one does not. The
// forms 2.0 and 2.0.0-beta lock nothing out, although their numbers are higher.
test.each([
  ['1.5.1', true],
  ['1.5.0', false],
  ['2.0', false],
  ['2.0.0-beta', false],
  ['', false],
  [null, false],
])('a session that wants version %s locks this build out: %s', (minVersion, isLocked) => {
  const { announced, state } = create();
  state().noteBuildFloor(minVersion);
  expect(state().clientLockout).toEqual(isLocked ? { minVersion, currentVersion: '1.5.0+abc' } : null);
  expect(announced).toHaveLength(isLocked ? 1 : 0);
});
