import { create } from 'zustand';
import { type AppState, appStoreInitializer } from './app-state';

/** The window's own state, from the load of the page to its end. `startWindow` restores what the last window has saved. */
export const useStore = create<AppState>()(appStoreInitializer);
