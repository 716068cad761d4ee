import type { ServerEnvironment } from '@vorn/gateway-api/environments';

/** How one user arranged the projects of the sidebar in one environment. */
export interface SidebarLayout {
  /** Project ids. */
  order: readonly string[];
  collapsed: readonly string[];
}

/** Stands for the user of an older version's layout, which was the same for all users. */
const LEGACY_SIDEBAR_USER = '__legacy__';

export function sidebarScopeKeyFor(userId: string | null, environment: ServerEnvironment): string | null {
  return userId ? `${userId}::${environment}` : null;
}

export const legacySidebarScopeKey = (environment: string) => `${LEGACY_SIDEBAR_USER}::${environment}`;

/** Returns the layouts by scope that correspond to an older version's only layout. */
export function legacySidebarLayout(
  environment: string,
  order: readonly string[],
  collapsed: readonly string[],
): Record<string, SidebarLayout> {
  if (order.length + collapsed.length === 0) return {};
  return { [legacySidebarScopeKey(environment)]: { order, collapsed } };
}
