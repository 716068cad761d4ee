import type { Session } from '@vorn/gateway-api/session';
import type { AppState } from '../app-state';
import { sidebarScopeKeyFor } from '../sidebar/sidebar-scope';

/** A token that the gateway has just accepted, and whose it is. */
export interface AcceptedToken {
  token: string;
  session: Session;
}

/** Whether the window still has the state of another user. */
export function isStateOfAnother({ sidebarScopeKey, environment }: AppState, { session }: AcceptedToken): boolean {
  // There is no key before the first sign-in and after a sign-out.
  return sidebarScopeKey !== null && sidebarScopeKey !== sidebarScopeKeyFor(session.user.id, environment);
}
