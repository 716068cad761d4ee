import type { StoreApi } from 'zustand/vanilla';
import type { AppState } from './app-state';

let appStore: StoreApi<AppState> | null = null;

/** Called once, where the window's own store is created. */
export function bindAppStore(store: StoreApi<AppState>) {
  appStore = store;
}

/** Returns the window's own store, for code on which the store itself depends. */
export function boundAppStore() {
  if (!appStore) throw new Error('storeView read before store/index initialized');
  return appStore;
}
