import type { ServerEnvironment } from '@vorn/gateway-api/environments';
import type { AppSlice } from '../app-state';
import { logHttpError } from '../gateway/log-http-error';
import { afterLastSaves } from '../leaving/last-saves';
import { clearSession } from './end-sign-in';
import { signOutOtherWindows } from './other-windows';
import { deleteStoredToken } from './stored-token';
import { syncToolboxConfig } from './toolbox-config';

export interface SignOutSlice {
  /** Signs out all windows, unless the user stays because of unsaved work in any of them. */
  signOut(): Promise<void>;
  /** Signs out without a question. */
  logout(): void;
  /** Changes the gateway, and signs out. */
  setEnvironment(environment: ServerEnvironment): void;
}

export const createSignOutSlice: AppSlice<SignOutSlice> = (set, get) => {
  async function forgetStoredSignIn() {
    const { environment } = get();
    const isGone = await deleteStoredToken();
    signOutOtherWindows(environment);
    if (isGone) return;
    get().addToast({
      type: 'error',
      title: 'Your sign-in could not be removed from this machine',
      description: 'Vorn will sign you in again by itself at its next start.',
      sticky: true,
    });
  }

  return {
    async signOut() {
      if (await desktopBridge.maySignOut(get().environment)) get().logout();
    },
    logout() {
      afterLastSaves(() => {
        clearSession(set);
        syncToolboxConfig();
        void forgetStoredSignIn();
      });
    },
    setEnvironment(environment) {
      if (environment === get().environment) return;
      void desktopBridge.cancelPkceLogin().catch((error) => logHttpError('cancelPkceLogin', error));
      afterLastSaves(() => {
        clearSession(set);
        void forgetStoredSignIn(); // the other gateway must never get the token
        set({ environment });
        syncToolboxConfig();
      });
    },
  };
};
