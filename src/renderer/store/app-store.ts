import { create } from 'zustand';
import { type AppState, appStoreInitializer } from './app-state';

/** The window's own state, from the load of the page to its end. `startWindow` puts into it what was kept of the last one. */
export const useStore = create<AppState>()(appStoreInitializer);
