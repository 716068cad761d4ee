import type { AppSlice } from '../app-state';

export type LoginResult = { success: true } | { success: false; error: string; cancelled?: boolean };

export interface AuthSlice {
  /** Null until the first check has decided. */
  isAuthenticated: boolean | null;
  /** What the first screen shows is there, and the user is back where they were. */
  initialDataLoaded: boolean;
  login(onProgress: (text: string) => void): Promise<LoginResult>;
  /** Decides from the stored token whether the window is signed in, and starts, keeps or ends the session. */
  checkAuth(): Promise<void>;
}

export const authSessionDefaults = () => ({ isAuthenticated: false, initialDataLoaded: false });

const later = () => {
  throw new Error('not there yet');
};

export const createAuthSlice: AppSlice<AuthSlice> = () => ({
  isAuthenticated: null,
  initialDataLoaded: false,
  login: later,
  checkAuth: later,
});
