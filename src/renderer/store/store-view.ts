import { useStore } from 'zustand';
import type { AppState } from './app-state';
import { boundAppStore } from './bound-app-store';
import { vornStore } from './session/running-session';
import { useSessionStore } from './session/session-scope';
import type { SessionState, SessionStore } from './session/session-state';

/** The window's own state and the session's, for what depends on both. */
export interface StoreView {
  app: AppState;
  domain: SessionState;
}

let latest: { domainStore: SessionStore; view: StoreView } | null = null;

/** Returns the same record as long as neither state changes. */
export function viewOf(domainStore: SessionStore): StoreView {
  const app = boundAppStore().getState();
  const domain = domainStore.getState();
  if (latest?.domainStore !== domainStore || latest.view.app !== app || latest.view.domain !== domain) {
    latest = { domainStore, view: { app, domain } };
  }
  return latest.view;
}

/** For code outside screens. */
export const storeView = () => viewOf(vornStore());

/** A selector that makes a new list or record on every call needs `useStableSelector`. */
export function useStoreView<Selected>(selector: (view: StoreView) => Selected): Selected {
  const domainStore = useSessionStore();
  const select = () => selector(viewOf(domainStore));
  useStore(boundAppStore(), select);
  return useStore(domainStore, select);
}
