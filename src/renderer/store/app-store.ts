import { create } from 'zustand';
import { appStoreInitializer } from './app-slices';
import type { AppState } from './app-state';

/** The window's own state, from the load of the page to its end. */
export const useStore = create<AppState>()((set, get) => appStoreInitializer(set, get));
