/*
 * Boots, reconciles, suspends and disposes of a test store, and checks which requests go out and
 * when. `answer` replies, throws or hangs depending on the path, `calls` records the requests, and
 * the tests advance `clock` by hand, so waits are exact. Several cases let a list fail, watch
 * `failedLists`, then change a variable that `answer` reads and look for the recovery.
 */
import { expect, test, vi } from 'vitest';
import { idOf, testThread } from '../threads/test-threads';
import { createTestStore } from './test-store';

/**
 * One body serves many paths. Its empty lists are valid replies: with `tasks: []` the threads
 * count as synced.
 */
const nothingNew = {
  tasks: [],
  projects: [],
  devices: [],
  asks: [],
  integrations: [],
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

/**
 * Path segments, not names of lists: threads, for one, are requested under `tasks`. The total of
 * calls below holds only if booting asks for each of these exactly once.
 */
const loads = 'tasks projects devices workspaces asks models settings usage dashboard integrations'.split(' ');

test.each(loads)(
  'of all that a session begins with, %s that could not be had are fetched again, alone',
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
    await store.getState().boot();
    // `boot` waits for the first lists only. This lets the failures of the others arrive too.
    await clock.advanceAsync(0);
    expect(store.getState().failedLists.size).toBe(1);
    // Requests go out at 0, 5 and 15 s, since the wait doubles after a failure. The fourth follows
    // 20 s later, at 35 s.
    await clock.advanceAsync(15_000);
    expect(timesFetched()).toBe(3);
    isAway = false;
    await clock.advanceAsync(3_600_000);
    expect(timesFetched()).toBe(4);
    expect(store.getState().failedLists.size).toBe(0);
    expect(calls).toHaveLength(4 + loads.length - 1);

    // A failure sets a timer for the next request, which suspending must cancel or prevent.
    isAway = true;
    await store.getState().boot();
    store.getState().suspendTransport();
    expect(clock.pending).toBe(0);
  },
);

test('lists that failed are fetched at once when the gateway answers again, and no others', async () => {
  let isAway = true;
  const { store, calls, clock } = createTestStore({
    answer({ path }) {
      if (isAway && /^\/api\/(asks|usage)/.test(path)) throw new Error('away');
      return path.startsWith('/api/workspaces') ? [] : nothingNew;
    },
  });
  store.setState({ featureFlags: { cross_user_asks: true } });
  await store.getState().boot();
  await clock.advanceAsync(0);
  // A list that goes on failing is not asked for more often because others answer.
  for (let attempt = 0; attempt < 6; attempt++) await store.getState().retryFailedLists();
  // The six retries have raised the wait to 10, 20, 40, 80, 160 and then 300 s, the limit, instead
  // of 320. So 250 s pass in silence.
  calls.length = 0;
  await clock.advanceAsync(250_000);
  expect(calls).toHaveLength(0);
  isAway = false;
  await store.getState().retryFailedLists();
  expect(calls.map(({ path }) => path.split(/[/?]/)[2]).toSorted()).toEqual(['asks', 'usage']);
  expect(store.getState().failedLists.size).toBe(0);
});

test.each([
  ['usage', 0],
  ['tasks', 10_000],
])('when %s never come, the first screen waits for %i ms', async (list, waitMs) => {
  const { store, clock } = createTestStore({
    answer: ({ path }) => (path.startsWith(`/api/${list}`) ? new Promise(() => {}) : nothingNew),
  });
  let readyAt: number | null = null;
  void store
    .getState()
    .boot()
    .then(() => {
      readyAt = clock.now();
    });
  // `boot` doesn't await `usage`, so its silence costs nothing. It does await the threads, and
  // there only the limit in `untilAnswered` ends the wait.
  await clock.advanceAsync(20_000);
  expect(readyAt).toBe(waitMs);
});

test.each([null, { tasks: 'none' }, { tasks: [{}, {}] }])(
  'threads that come as %j are not an empty account: they are missing, and asked for again',
  async (reply) => {
    vi.spyOn(console, 'warn').mockReturnValue();
    let tasks: unknown = reply;
    const { store, clock } = createTestStore({
      answer: ({ path }) => (path.startsWith('/api/tasks') ? tasks : nothingNew),
    });
    await store.getState().boot();
    const isMissing = () => store.getState().failedLists.has('threads');
    expect([store.getState().threadsSynced, isMissing()]).toEqual([false, true]);
    tasks = nothingNew;
    await clock.advanceAsync(5000);
    expect([store.getState().threadsSynced, isMissing()]).toEqual([true, false]);
  },
);

test('after a lost connection, only those lists are fetched again of which pushes may have been missed', async () => {
  const { store, calls } = createTestStore({ answer: () => nothingNew });
  store.setState({ threadFeedConnected: new Map([['t1', true]]), featureFlags: { cross_user_asks: true } });
  await store.getState().reconcile();
  // Query strings are cut off unless they begin with `task_id`. What remains is five lists and
  // four requests for the followed thread `t1`.
  expect(calls.map(({ path }) => path.replace(/\?(?!task_id).*/, '')).toSorted()).toEqual([
    '/api/asks',
    '/api/automations?task_id=t1',
    '/api/devices',
    '/api/jobs?task_id=t1',
    '/api/projects',
    '/api/tasks',
    '/api/tasks/t1/children',
    '/api/triggers?task_id=t1',
    '/api/workspaces',
  ]);
});

test.each([
  ['answers', () => nothingNew],
  ['never answers', () => new Promise(() => {})],
  [
    'refuses',
    () => {
      throw new Error('refused');
    },
  ],
])('nothing waits in a session that has ended, though the gateway %s', async (_, answer) => {
  const { store, clock } = createTestStore({ answer });
  const { upsertThread, archiveThread, reconcile, refreshBriefing, setModelHidden, suspendTransport, dispose } =
    store.getState();
  store.setState({ notificationConnected: true });
  upsertThread(testThread(1, 10));
  for (const act of [() => archiveThread(idOf(1)), reconcile, reconcile, refreshBriefing]) void act();
  for (const model of ['a', 'b']) void setModelHidden(model, true);
  await clock.advanceAsync(100);
  // Otherwise the last check could pass merely because nothing had ever been waiting.
  expect(clock.pending).toBeGreaterThan(0);
  suspendTransport();
  dispose();
  // Requests that settle only now may try to set timers, but the session's clock accepts none
  // after `end`.
  await clock.advanceAsync(0);
  expect(clock.pending).toBe(0);
});
