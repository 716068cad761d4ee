import { type UsageQuota, type UsageTier, usedUpTiers } from '@vorn/gateway-api/usage';
import type { VornStoreEvents } from '../store/store-events';
import type { DurableNotification } from './notification-frames';

export type AccountNotification = Extract<DurableNotification, { type: `account.${string}` }>;
type AccountNotice = VornStoreEvents['accountNoticed'];

export function isAccountNotification(notification: DurableNotification): notification is AccountNotification {
  return notification.type.startsWith('account.');
}

/** The plan that the account has from then on; null when the notification is about something else. */
export function newPlanOf({ type, payload }: AccountNotification): string | null {
  if (type === 'account.plan_changed') return payload.to_plan;
  return type === 'account.promo_granted' ? payload.plan : null;
}

export function accountNotice({ type, payload }: AccountNotification, usage: UsageQuota | null): AccountNotice {
  switch (type) {
    case 'account.plan_changed':
      return { severity: 'info', title: 'Your plan has been updated' };
    case 'account.quota_warning':
      return { severity: 'warning', title: `Approaching 80% ${knownTier(payload.tier)} usage` };
    case 'account.quota_exhausted':
      return usedUpNotice([knownTier(payload.tier), ...(usage ? usedUpTiers(usage) : [])]);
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

/** The key of the only notice of used-up limits. With one for each tier, each would send people to the other tier. */
export const USED_UP_KEY = 'quota-exhausted';

export function usedUpNotice(tiers: readonly UsageTier[]): AccountNotice {
  const notice = { severity: 'error', sticky: true, dedupeKey: USED_UP_KEY } as const;
  if (new Set(tiers).size > 1) {
    const body = 'Both standard and premium are at the limit.';
    return { ...notice, title: 'Plan usage exhausted', body, action: 'viewPlan' };
  }
  const [tier] = tiers;
  const [title, other] =
    tier === 'standard' ? ['Standard usage exhausted', 'premium'] : ['Premium usage exhausted', 'standard'];
  const body = `You have exhausted your plan's ${tier} usage limits. Switch to a ${other} model to continue using vorn.`;
  return { ...notice, title, body };
}

/**
 * Returns the notices for a user who was away, each once. Left out are changes to another plan than the current one or
 * from an earlier billing period, and warnings about limits that are no longer near.
 */
export function noticesThatHold(
  missed: readonly AccountNotification[],
  plan: string | null,
  usage: UsageQuota,
): AccountNotice[] {
  const notices = missed
    .filter((notification) => stillHolds(notification, plan, usage))
    .map((notification) => accountNotice(notification, usage));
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
