import type { VornState } from '@vorn/client-core/store/vorn-state';
import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import { vornStore } from './session/running-session';
import { useSessionStore } from './session/session-scope';

/** The window's own state and the session's, for what depends on both. */
export interface StoreView<AppState> {
  app: AppState;
  domain: VornState;
}

export function createStoreViews<AppState>() {
  let appStore: StoreApi<AppState> | null = null;
  let latest: { domainStore: VornStore; view: StoreView<AppState> } | null = null;

  function boundAppStore() {
    if (!appStore) throw new Error('storeView read before store/index initialized');
    return appStore;
  }

  /** Gives the same record as long as neither state changes. */
  function viewOf(domainStore: VornStore): StoreView<AppState> {
    const app = boundAppStore().getState();
    const domain = domainStore.getState();
    if (latest?.domainStore !== domainStore || latest.view.app !== app || latest.view.domain !== domain) {
      latest = { domainStore, view: { app, domain } };
    }
    return latest.view;
  }

  return {
    /** Called once, where the window's own store is created. */
    bindAppStoreForViews(store: StoreApi<AppState>) {
      appStore = store;
    },
    boundAppStore,
    viewOf,
    /** For code outside screens. */
    storeView: () => viewOf(vornStore()),
    /** The selector must give the same object for unchanged states. */
    useStoreView<Selected>(selector: (view: StoreView<AppState>) => Selected): Selected {
      const domainStore = useSessionStore();
      const select = () => selector(viewOf(domainStore));
      useStore(boundAppStore(), select);
      return useStore(domainStore, select);
    },
  };
}

export const { bindAppStoreForViews, boundAppStore, viewOf, storeView, useStoreView } = createStoreViews<object>();
