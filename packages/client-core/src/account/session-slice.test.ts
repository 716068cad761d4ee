import { expect, test } from 'vitest';
import { createTestStore, createWaitingStore } from '../store/test-store';

const user = {
  id: 'u1',
  name: 'Ada',
  email: null,
  avatarUrl: null,
  plan: 'free',
  isInternal: false,
  hasBillingAccount: false,
};
const session = { user, client: { minVersion: '2.0.0' }, flags: { inbox: true }, flagLabels: {} };

test('a session brings the user, the flags and the lowest version that the gateway accepts', () => {
  const floors: unknown[] = [];
  const { store } = createTestStore({ ports: { policyBricks: { noteBuildFloor: (version) => floors.push(version) } } });
  store.getState().applySession(session);
  expect(store.getState()).toMatchObject({ user, featureFlags: { inbox: true } });
  expect(floors).toEqual(['2.0.0']);
});

test.each([
  ['max', false, true],
  ['free', false, false],
  ['free', true, true],
])('plan %s for a user with billing account: %s', (plan, hadAccount, hasBillingAccount) => {
  const { store } = createTestStore();
  store.getState().applySession({ ...session, user: { ...user, hasBillingAccount: hadAccount } });
  store.getState().applyPlanChanged(plan);
  expect(store.getState().user).toMatchObject({ plan, hasBillingAccount });
});

test('a new plan shows its own usage, also when that of the old one is still being fetched', async () => {
  const { store, answers, calls, clock } = createWaitingStore();
  const usageOf = (period: string) => {
    const tier = { usage_pct: 1 };
    return { period_start: period, period_end: period, premium: tier, standard: tier, promo: null };
  };
  void store.getState().fetchUsage();
  await clock.advanceAsync(0);
  store.getState().applyPlanChanged('max');
  await clock.advanceAsync(0);
  expect(calls).toHaveLength(1);
  await answers[0]?.(usageOf('old'));
  await answers[1]?.(usageOf('new'));
  expect(store.getState().usageQuota?.periodStart).toBe('new');
});

test('a session that is late undoes no push, and one of another user is not taken over', async () => {
  const { store, answers, clock } = createWaitingStore();
  const fetchWhile = async (news: () => void, answered: object) => {
    void store.getState().fetchSession();
    await clock.advanceAsync(0);
    news();
    await answers.at(-1)?.({ user: answered, client: {}, flags: { inbox: true } });
  };
  store.getState().applySession({ ...session, flags: {} });
  const rename = () => store.getState().applyProfileSignal({ name: 'Countess', avatar_url: null });
  await fetchWhile(rename, { id: 'u1', name: 'Ada' });
  await fetchWhile(() => {}, { id: 'u2', name: 'Grace' });
  expect(store.getState()).toMatchObject({ user: { name: 'Countess' }, featureFlags: { inbox: true } });
  await fetchWhile(() => {}, { id: 'u1', name: 'Ada' });
  expect(store.getState().user?.name).toBe('Ada');
});

test('pushes about the user change nothing while there is none', () => {
  const { store } = createTestStore();
  store.getState().applyPlanChanged('max');
  store.getState().applyProfileSignal({ name: 'Ada', avatar_url: null });
  expect(store.getState().user).toBeNull();
});

test('of a flag, the screen shows what the service last agreed to', async () => {
  const refused = new Error('refused');
  const answers = [{ inbox: true, other: true }, {}, refused, refused];
  const { store, errors } = createTestStore({
    answer() {
      const answer = answers.shift();
      if (answer instanceof Error) throw answer;
      return answer;
    },
  });
  const { setFeatureFlagOverride: override } = store.getState();
  const flags = () => store.getState().featureFlags;

  await override('inbox', true);
  expect(flags()).toEqual({ inbox: true });
  await override('beta', true);
  expect(flags()).toEqual({ inbox: true, beta: true });

  const edits = [override('beta', false), override('beta', false)];
  expect(flags().beta).toBe(false);
  await Promise.all(edits);
  expect(flags()).toEqual({ inbox: true, beta: true });
  expect(errors).toHaveLength(2);
});

test('a flag that the user has just switched stays so while the session is read again', async () => {
  const { store, answers, clock } = createWaitingStore();
  const { applySession, setFeatureFlagOverride } = store.getState();
  const inbox = () => store.getState().featureFlags.inbox;
  const override = setFeatureFlagOverride('inbox', true);
  await clock.advanceAsync(0);
  applySession({ ...session, flags: { inbox: false } });
  expect(inbox()).toBe(true);
  applySession({ ...session, flags: { inbox: true } });
  await answers[0]?.(new Error('refused'));
  await override;
  expect(inbox()).toBe(true);
});

test('a session that is read meanwhile takes back no switch, however late it is', async () => {
  const { store, answers, calls, clock } = createWaitingStore();
  void store.getState().fetchSession();
  await clock.advanceAsync(0);
  void store.getState().setFeatureFlagOverride('inbox', true);
  await clock.advanceAsync(0);
  expect(calls).toHaveLength(1);
  await answers[0]?.({ user: { id: 'u1' }, client: {}, flags: { inbox: false } });
  await answers[1]?.({ inbox: true });
  expect(store.getState().featureFlags.inbox).toBe(true);
});

test('of two quick switches, the service hears of the last one last, however often the first is repeated', async () => {
  const { store, answers, calls, clock } = createWaitingStore();
  const { setFeatureFlagOverride } = store.getState();
  void setFeatureFlagOverride('inbox', true);
  void setFeatureFlagOverride('inbox', false);
  await clock.advanceAsync(0);
  expect(calls.map(({ body }) => body)).toEqual([{ name: 'inbox', value: true }]);
  await answers[0]?.({ inbox: true });
  await answers[1]?.({ inbox: false });
  expect(store.getState().featureFlags.inbox).toBe(false);
});
