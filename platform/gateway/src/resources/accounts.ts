import type { Gateway } from '../server/gateway';
import { UserValues } from '../server/user-values';

export const plans = ['free', 'pro', 'max'] as const;
export type Plan = (typeof plans)[number];

interface Account {
  plan: Plan;
  /** A better plan for a time, free of charge. */
  promo: { plan: Plan; expires_at: string } | null;
  /** The feature flags that the user has set otherwise than everyone has them. */
  flags: Readonly<Record<string, boolean>>;
}

/** What the service knows of its users beyond their names. */
export type Accounts = UserValues<Account>;

export const openAccounts = ({ store }: Gateway): Accounts =>
  new UserValues<Account>(store, 'accounts', { plan: 'pro', promo: null, flags: {} });
