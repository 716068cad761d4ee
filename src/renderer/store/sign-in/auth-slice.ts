import { ErrorCode } from '@vorn/gateway-api/http-error';
import type { AppSlice } from '../app-state';
import { credential } from '../gateway/session-credential';
import { noteOpening } from '../navigation/opening-note';
import { restoreNavState } from '../navigation/restore';
import { currentRuntime, startSession } from '../session/running-session';
import type { SessionRuntime } from '../session/session-runtime';
import { isWindowLocked, policyBricks } from '../session/window-lock';
import { pkceAuthLogin } from './browser-sign-in';
import { clearState, nextSignOut } from './end-sign-in';
import { isStateOfAnother } from './same-user';
import { type AcceptedToken, verifyStoredToken } from './stored-sign-in';
import { syncToolboxConfig } from './toolbox-config';

export type LoginResult = { success: true } | { success: false; error: string; cancelled?: boolean };

export interface AuthSlice {
  /** Null until a check has decided. */
  isAuthenticated: boolean | null;
  /** Whether the first screen's data is loaded, and the user is back where they were. */
  initialDataLoaded: boolean;
  /** How far a `login` has come. Null while there is none. */
  loginStage: 'checking' | 'inBrowser' | 'loading' | null;
  /** Whether the last check could not find out if the stored sign-in is still valid. */
  isSignInInDoubt: boolean;
  /** Signs in. Also succeeds when the gateway locks the window, which then shows that. */
  login(onProgress: (text: string) => void): Promise<LoginResult>;
  /** Decides from the stored token whether the window is signed in, and starts, keeps or ends the session. */
  checkAuth(): Promise<void>;
}

export const createAuthSlice: AppSlice<AuthSlice> = (set, get) => {
  /** Continues the user's session, or starts it. Returns null when the gateway has locked the window. */
  function enterSession(accepted: AcceptedToken): SessionRuntime | null {
    const { token, session } = accepted;
    if (isStateOfAnother(get(), accepted)) clearState(set);
    credential.adopt(token);
    // The tabs from before may show threads that are gone by now, so a new session restores them anew.
    if (!currentRuntime()) set({ initialDataLoaded: false });
    const runtime = currentRuntime() ?? startSession();
    runtime.store.getState().applySession(session);
    if (isWindowLocked()) return null;
    get().initOnboarding(session.user.id);
    get().initSidebarScope(session.user.id);
    syncToolboxConfig();
    return runtime;
  }

  async function loadSession(runtime: SessionRuntime) {
    runtime.resume();
    await runtime.boot();
    const hasFrozen = !get().initialDataLoaded && (await noteOpening(get));
    if (currentRuntime() !== runtime || isWindowLocked()) return;
    restoreNavState(set, get, hasFrozen);
    set({ isAuthenticated: true, initialDataLoaded: true });
  }

  return {
    isAuthenticated: null,
    initialDataLoaded: false,
    loginStage: null,
    isSignInInDoubt: false,

    async login(onProgress) {
      set({ loginStage: 'checking' });
      const onBrowser = (text: string) => {
        set({ loginStage: 'inBrowser' });
        onProgress(text);
      };
      try {
        const result = await pkceAuthLogin(onBrowser, nextSignOut());
        if (!result.success && result.code === ErrorCode.AccountDisabled) policyBricks.getState().noteAccountDisabled();
        if (isWindowLocked()) return { success: true };
        if (!result.success) return { success: false, error: result.error, cancelled: result.cancelled };
        const runtime = enterSession(result);
        set({ loginStage: 'loading' });
        if (runtime) await loadSession(runtime);
        return { success: true };
      } finally {
        set({ loginStage: null });
      }
    },

    async checkAuth() {
      const accepted = await verifyStoredToken(set);
      const runtime = accepted && enterSession(accepted);
      if (!runtime) return;
      set({ isAuthenticated: true });
      await loadSession(runtime);
    },
  };
};
