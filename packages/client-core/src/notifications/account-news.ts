import type { StoreContext } from '../store/store-context';
import type { VornState } from '../store/vorn-store';
import { type AccountNotification, accountNotice, newPlanOf, noticesThatHold } from './account-notices';

/** Handles notifications about the account's plan and usage. */
export function createAccountNews({ events }: StoreContext, get: () => VornState) {
  let missed: AccountNotification[] = [];

  return {
    apply(notification: AccountNotification) {
      const plan = newPlanOf(notification);
      if (plan !== null) get().applyPlanChanged(plan);
      events.emit('accountNoticed', accountNotice(notification));
      if (notification.type === 'account.quota_exhausted') void get().fetchUsage();
    },

    /** Keeps the notifications that came while the client was away, for `catchUp`. */
    addMissed(notifications: AccountNotification[]) {
      missed.push(...notifications);
    },

    /** Shows the missed notifications that still apply to the account's current plan and usage. */
    async catchUp() {
      const notifications = missed;
      missed = [];
      if (notifications.length === 0) return;
      const isKnown = (await get().fetchSession()) && (await get().fetchUsage());
      const { user, usageQuota } = get();
      if (isKnown && user && usageQuota) {
        for (const notice of noticesThatHold(notifications, user.plan, usageQuota))
          events.emit('accountNoticed', notice);
      } else missed.unshift(...notifications);
    },
  };
}
