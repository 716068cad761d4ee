import { type Session, sessionInfo } from '@vorn/gateway-api/session';
import { type UsageQuota, usage } from '@vorn/gateway-api/usage';
import { ConfirmedValues } from '../store/confirmed-values';
import { shareNextRun, takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';

export interface SessionSlice {
  user: Session['user'] | null;
  /** Feature flags by name. A missing flag is off. */
  featureFlags: Session['flags'];
  featureFlagLabels: Session['flagLabels'];
  usageQuota: UsageQuota | null;
  /** Also tells the host which client versions the gateway still accepts. */
  applySession(session: Session): void;
  /** Returns whether the user, their plan and their flags are up to date. */
  fetchSession(): Promise<boolean>;
  applyProfileSignal(profile: { name: string | null; avatar_url: string | null }): void;
  applyPlanChanged(plan: string): void;
  /** Returns whether the quota is up to date. */
  fetchUsage(): Promise<boolean>;
  setFeatureFlagOverride(name: string, value: boolean): Promise<void>;
}

const PAID_PLANS = ['pro', 'max'];

export const createSessionSlice: Slice<SessionSlice> = ({ ports, clock }) => {
  const overrides = new ConfirmedValues<boolean>();
  /** Reading the session waits for its turn, too. A late answer would undo flags that the service has changed since. */
  const inTurn = takeTurns(clock);

  return (set, get) => ({
    user: null,
    featureFlags: {},
    featureFlagLabels: {},
    usageQuota: null,

    applySession({ user, flags, flagLabels, client }) {
      const shown = Object.entries(flags).map(([name, isOn]) => [name, overrides.receive(name, isOn)]);
      set({ user, featureFlags: Object.fromEntries(shown), featureFlagLabels: flagLabels });
      ports.policyBricks.noteBuildFloor(client.minVersion);
    },

    fetchSession: shareNextRun(clock, async () => {
      const { user: before } = get();
      try {
        const session = await inTurn(() => sessionInfo.get(ports.http));
        const { user } = get();
        // Another user has signed in at another window, and gets a session of their own.
        if (user && user.id !== session.user.id) return false;
        // A user record that was pushed meanwhile is newer.
        get().applySession(user && user !== before ? { ...session, user } : session);
        return true;
      } catch (error) {
        ports.onHttpError('fetchSession', error);
        return false;
      }
    }),

    applyProfileSignal({ name, avatar_url }) {
      const { user } = get();
      if (user) set({ user: { ...user, name, avatarUrl: avatar_url } });
    },

    applyPlanChanged(plan) {
      const { user, fetchUsage } = get();
      if (user)
        set({ user: { ...user, plan, hasBillingAccount: user.hasBillingAccount || PAID_PLANS.includes(plan) } });
      void fetchUsage();
    },

    fetchUsage: shareNextRun(clock, async () => {
      try {
        set({ usageQuota: await usage.quota(ports.http) });
        return true;
      } catch (error) {
        ports.onHttpError('fetchUsage', error);
        return false;
      }
    }),

    async setFeatureFlagOverride(name, value) {
      try {
        await overrides.edit(name, {
          from: get().featureFlags[name] ?? false,
          to: value,
          show: (shown) => set(({ featureFlags }) => ({ featureFlags: { ...featureFlags, [name]: shown } })),
          send: async () => (await inTurn(() => sessionInfo.setFlagOverride(ports.http, name, value)))[name] ?? value,
        });
      } catch (error) {
        ports.onHttpError('setFeatureFlagOverride', error);
      }
    },
  });
};
