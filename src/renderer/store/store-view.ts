import type { VornState } from '@vorn/client-core/store/vorn-state';
import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { useStore } from 'zustand';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from './app-state';
import { vornStore } from './session/running-session';
import { useSessionStore } from './session/session-scope';

/** The window's own state and the session's, for what depends on both. */
export interface StoreView<App> {
  app: App;
  domain: VornState;
}

export function createStoreViews<App>() {
  let appStore: StoreApi<App> | null = null;
  let latest: { domainStore: VornStore; view: StoreView<App> } | null = null;

  function boundAppStore() {
    if (!appStore) throw new Error('storeView read before store/index initialized');
    return appStore;
  }

  /** Gives the same record as long as neither state changes. */
  function viewOf(domainStore: VornStore): StoreView<App> {
    const app = boundAppStore().getState();
    const domain = domainStore.getState();
    if (latest?.domainStore !== domainStore || latest.view.app !== app || latest.view.domain !== domain) {
      latest = { domainStore, view: { app, domain } };
    }
    return latest.view;
  }

  return {
    /** Called once, where the window's own store is created. */
    bindAppStoreForViews(store: StoreApi<App>) {
      appStore = store;
    },
    boundAppStore,
    viewOf,
    /** For code outside screens. */
    storeView: () => viewOf(vornStore()),
    /** The selector must give the same object for unchanged states. */
    useStoreView<Selected>(selector: (view: StoreView<App>) => Selected): Selected {
      const domainStore = useSessionStore();
      const select = () => selector(viewOf(domainStore));
      useStore(boundAppStore(), select);
      return useStore(domainStore, select);
    },
  };
}

export const { bindAppStoreForViews, boundAppStore, viewOf, storeView, useStoreView } = createStoreViews<AppState>();
export type AppStoreView = StoreView<AppState>;
