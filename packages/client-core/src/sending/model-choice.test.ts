import { expect, test } from 'vitest';
import { createTestStore } from '../store/test-store';
import { modelIsPinnable, planLocksAuto } from './model-choice';

test.each([
  [{ plan: 'free' }, false, true],
  [{ plan: 'free' }, true, false],
  [{ plan: 'free', isInternal: true }, false, false],
  [{ plan: 'pro' }, false, false],
  [null, false, false],
])('user %j, exempt from quotas %s: Auto alone %s', (user, bypassQuota, isLocked) => {
  const { store } = createTestStore();
  store.setState({
    user: user && {
      id: 'u',
      name: null,
      email: null,
      avatarUrl: null,
      isInternal: false,
      hasBillingAccount: false,
      ...user,
    },
    bypassQuota,
  });
  expect(planLocksAuto(store.getState())).toBe(isLocked);
  expect(modelIsPinnable(store.getState(), 'm')).toBe(!isLocked);
});
