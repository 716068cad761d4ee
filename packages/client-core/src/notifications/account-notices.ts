import { type UsageQuota, usedUpTiers } from '@vorn/gateway-api/usage';
import type { StoreContext } from '../store/store-context';
import type { VornStoreEvents } from '../store/store-events';
import type { VornState } from '../store/vorn-store';
import type { DurableNotification } from './notification-frames';

type AccountNotification = Extract<DurableNotification, { type: `account.${string}` }>;
type AccountNotice = VornStoreEvents['accountNoticed'];

export function isAccountNotification(notification: DurableNotification): notification is AccountNotification {
  return notification.type.startsWith('account.');
}

/** The plan that the account has from then on; null when the notification is about something else. */
function newPlanOf({ type, payload }: AccountNotification): string | null {
  if (type === 'account.plan_changed') return payload.to_plan;
  return type === 'account.promo_granted' ? payload.plan : null;
}

function accountNotice({ type, payload }: AccountNotification, usage: UsageQuota | null): AccountNotice {
  switch (type) {
    case 'account.plan_changed':
      return { severity: 'info', title: 'Your plan has been updated' };
    case 'account.quota_warning':
      return { severity: 'warning', title: `Approaching 80% ${knownTier(payload.tier)} usage` };
    case 'account.quota_exhausted':
      return usedUpNotice(payload.tier, usage);
    case 'account.tier_degraded':
      return { severity: 'info', title: 'Now using standard model' };
    case 'account.promo_granted':
      return {
        severity: 'info',
        title: 'A free month of Max, on us',
        body: `Your first month runs on our top plan. Free ${untilDay(payload.expires_at)}, no card needed.`,
        action: 'viewPlan',
      };
  }
}

/** The notice that a tier is used up. There is one for both tiers, so that it never sends people to the other one in vain. */
export const USED_UP_NOTICE = 'quota-exhausted';

function usedUpNotice(tier: string, usage: UsageQuota | null): AccountNotice {
  const notice = { severity: 'error', sticky: true, dedupeKey: USED_UP_NOTICE } as const;
  const other = tier === 'standard' ? 'premium' : 'standard';
  if (usage && usedUpTiers(usage).includes(other))
    return { ...notice, title: 'Plan usage exhausted', body: 'Both standard and premium are at the limit.' };
  const title = other === 'premium' ? 'Standard usage exhausted' : 'Premium usage exhausted';
  const body = `You have exhausted your plan's ${tier} usage limits. Switch to a ${other} model to continue using vorn.`;
  return { ...notice, title, body };
}

/**
 * Returns the notices for a user who was away, each once. Left out are changes to another plan than the current one or
 * from an earlier billing period, and warnings about limits that are no longer near.
 */
function noticesThatHold(
  missed: readonly AccountNotification[],
  plan: string | null,
  usage: UsageQuota,
): AccountNotice[] {
  const notices = missed.flatMap((one) => (stillHolds(one, plan, usage) ? accountNotice(one, usage) : []));
  return [...new Map(notices.map((notice) => [notice.title, notice])).values()];
}

function stillHolds({ type, payload, timestamp }: AccountNotification, plan: string | null, usage: UsageQuota) {
  switch (type) {
    case 'account.plan_changed':
      return payload.to_plan === plan && Date.parse(timestamp) >= Date.parse(usage.periodStart);
    case 'account.promo_granted':
      return payload.plan === usage.promo?.plan;
    case 'account.quota_exhausted':
      return usage[knownTier(payload.tier)].usagePct >= 100;
    case 'account.quota_warning': {
      const { usagePct } = usage[knownTier(payload.tier)];
      return usagePct >= 80 && usagePct < 100;
    }
    case 'account.tier_degraded':
      return false; // nothing tells which model answers now
  }
}

function knownTier(tier: string) {
  return tier === 'standard' ? 'standard' : 'premium';
}

function untilDay(expiresAt: string) {
  const date = new Date(expiresAt);
  if (Number.isNaN(date.getTime())) return 'for one month';
  return `until ${date.toLocaleDateString(undefined, { month: 'long', day: 'numeric' })}`;
}

/** Handles notifications about the account's plan and usage. */
export function createAccountNews({ events }: StoreContext, get: () => VornState) {
  let missed: AccountNotification[] = [];

  return {
    async apply(notification: AccountNotification) {
      const plan = newPlanOf(notification);
      if (plan !== null) get().applyPlanChanged(plan);
      if (notification.type === 'account.quota_exhausted') await get().fetchUsage(); // the other tier may be used up, too
      events.emit('accountNoticed', accountNotice(notification, get().usageQuota));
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
