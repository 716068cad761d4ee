import { create } from 'zustand';
import { type AppState, appStoreInitializer } from './app-state';
import { persistStore } from './saved-state/persist-store';

/** The window's own state, from the load of the page to its end. It begins with what was kept of the last one. */
export const useStore = create<AppState>()(appStoreInitializer);
persistStore(useStore);
