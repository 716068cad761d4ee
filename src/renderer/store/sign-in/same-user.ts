import type { AppState, GetAppState } from '../app-state';

type OfUser = Pick<AppState, 'sidebarScopeKey'>;

/** Whether the window was the same user's at both times. Nobody else may find what this one has written. */
export const isSameUser = (state: OfUser, other: OfUser) => state.sidebarScopeKey === other.sidebarScopeKey;

/** Returns a function that tells whether the window is still, or again, that of the user who is signed in now. */
export function rememberUser(getAppState: GetAppState): () => boolean {
  const { sidebarScopeKey } = getAppState(); // and not the whole state, which may be large
  return () => isSameUser(getAppState(), { sidebarScopeKey });
}
