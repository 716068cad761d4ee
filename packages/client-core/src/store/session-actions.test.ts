import { expect, test } from 'vitest';
import { createTestStore } from './test-store';

const nothingNew = {
  tasks: [],
  projects: [],
  devices: [],
  asks: [],
  models: [],
  user: {},
  client: {},
  flags: { cross_user_asks: true },
  has_completed_onboarding: true,
  timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
  period_start: '',
  period_end: '',
  premium: { usage_pct: 0 },
  standard: { usage_pct: 0 },
};

const loads = 'tasks projects devices workspaces asks models session settings usage dashboard'.split(' ');

test.each(loads)(
  'of all that a connection begins with, %s that could not be had are fetched again, alone',
  async (list) => {
    let isAway = true;
    const { store, calls, clock } = createTestStore({
      answer({ path }) {
        if (isAway && path.startsWith(`/api/${list}`)) throw new Error('away');
        return path.startsWith('/api/workspaces') ? [] : nothingNew;
      },
    });
    const timesFetched = () => calls.filter(({ path }) => path.startsWith(`/api/${list}`)).length;
    store.setState({ notificationConnected: true, featureFlags: { cross_user_asks: true } });
    await store.getState().reconcile();
    await clock.advanceAsync(15_000);
    expect(timesFetched()).toBe(3);
    isAway = false;
    await clock.advanceAsync(3_600_000);
    expect(timesFetched()).toBe(4);
    expect(calls).toHaveLength(4 + loads.length - 1);

    isAway = true;
    await store.getState().reconcile();
    store.getState().suspendTransport();
    expect(clock.pending).toBe(0);
  },
);

test('what belongs to the threads that are followed is fetched again as well', async () => {
  const { store, calls } = createTestStore();
  store.setState({ threadFeedConnected: new Map([['t1', true]]) });
  await store.getState().reconcile();
  const ofThread = calls.map(({ path }) => path).filter((path) => path.includes('t1'));
  expect(ofThread.toSorted()).toEqual([
    '/api/automations?task_id=t1',
    '/api/jobs?task_id=t1',
    '/api/tasks/t1/children',
    '/api/triggers?task_id=t1',
  ]);
});
