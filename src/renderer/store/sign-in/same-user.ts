import type { GetAppState } from '../app-state';

/**
 * Returns a function that tells whether the window is still, or again, that of the user who is signed in now. Nobody else
 * may find what this one has written.
 */
export function rememberUser(getAppState: GetAppState): () => boolean {
  const { sidebarScopeKey } = getAppState();
  return () => getAppState().sidebarScopeKey === sidebarScopeKey;
}
