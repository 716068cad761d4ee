import type { Gateway } from '../server/gateway';
import { UserValues } from '../server/user-values';

export const plans = ['free', 'pro', 'max'] as const;
export type Plan = (typeof plans)[number];

interface Account {
  plan: Plan;
  /** A better plan on trial. */
  promo: { plan: Plan; expires_at: string } | null;
  /** The feature flags that differ from their defaults. */
  flags: Readonly<Record<string, boolean>>;
}

/** The account of each user: plan, trial and feature flags. */
export type Accounts = UserValues<Account>;

export const openAccounts = ({ store }: Gateway): Accounts =>
  new UserValues<Account>(store, 'accounts', { plan: 'pro', promo: null, flags: {} });
