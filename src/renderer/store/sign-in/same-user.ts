import type { Session } from '@vorn/gateway-api/session';
import type { AppState, GetAppState } from '../app-state';
import { sidebarScopeKeyFor } from '../sidebar/sidebar-scope';

type OfUser = Pick<AppState, 'sidebarScopeKey'>;

/** Whether the window was the same user's at both times. Nobody else may find what this one has written. */
export const isSameUser = (state: OfUser, other: OfUser) => state.sidebarScopeKey === other.sidebarScopeKey;

/** Returns a function that tells whether the window is still, or again, that of the user who is signed in now. */
export function rememberUser(getAppState: GetAppState): () => boolean {
  const { sidebarScopeKey } = getAppState(); // and not the whole state, which may be large
  return () => isSameUser(getAppState(), { sidebarScopeKey });
}

/** Whether the window still has the state of another user. */
export function isStateOfAnother(
  { sidebarScopeKey, environment }: AppState,
  { session }: { session: Session },
): boolean {
  // There is no key before the first sign-in and after a sign-out.
  return sidebarScopeKey !== null && sidebarScopeKey !== sidebarScopeKeyFor(session.user.id, environment);
}
