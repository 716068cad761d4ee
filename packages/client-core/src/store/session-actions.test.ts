import { expect, test } from 'vitest';
import { createTestStore } from './test-store';

test.each(['tasks', 'projects', 'devices', 'workspaces', 'asks'])(
  'while pushes come in, a list of %s that could not be had is fetched again, alone',
  async (list) => {
    let isAway = true;
    const { store, calls, clock } = createTestStore({
      answer({ path }) {
        if (isAway && path.startsWith(`/api/${list}`)) throw new Error('away');
        return path.startsWith('/api/workspaces') ? [] : { tasks: [], projects: [], devices: [], asks: [] };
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
    expect(calls).toHaveLength(4 + 4);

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
