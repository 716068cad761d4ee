import { hostname } from 'node:os';
import type { Desktop } from '@vorn/shell/desktop';
import { type Bridge, onPageEnd } from './bridge';
import type { Preferences } from './preferences';
import type { Secrets } from './secrets';
import { isAllowedExternalUrl } from './security-policy';
import { bringForward } from './sign-in/deep-links';
import type { SignIn } from './sign-in/sign-in';
import type { ToolboxInvoker } from './toolbox/invoker';
import type { ToolboxSupervisor } from './toolbox/supervisor';
import type { AppWindows } from './windows/app-windows';

export interface RequestServices {
  desktop: Pick<Desktop, 'openExternal' | 'opensAtLogin' | 'setOpenAtLogin'>;
  windows: AppWindows;
  preferences: Preferences;
  /** Resolves late if the keyring is slow, or if the user must unlock it first. */
  openSecrets(): Promise<Secrets>;
  /** Doesn't open the keyring. */
  hasAuthToken(): boolean;
  signIn: SignIn;
  toolbox: { supervisor: ToolboxSupervisor; invoker: ToolboxInvoker };
  /** Removes the user's threads from the tray and from notifications. */
  forgetThreads(): void;
}

/** Handles those requests of the pages that need only one call of a service. */
export function setupIPC(bridge: Bridge, services: RequestServices) {
  const { desktop, windows, preferences, openSecrets, hasAuthToken, signIn, toolbox, forgetThreads } = services;

  bridge.handle('openExternal', async (_page, url) => {
    if (isAllowedExternalUrl(url)) await desktop.openExternal(url);
    else console.warn('[security] blocked open-external with disallowed scheme');
  });
  bridge.handle('closeWindow', (page) => windows.close(page.destroyed ? windows.active() : page));
  bridge.handle('getHostname', () => hostname());

  bridge.handle('getOpenAtLogin', () => desktop.opensAtLogin());
  bridge.handle('setOpenAtLogin', (_page, enabled) => desktop.setOpenAtLogin(enabled));
  bridge.handle('getKeepRunningInBackground', () => preferences.keepRunningInBackground);
  bridge.handle('setKeepRunningInBackground', (_page, enabled) => {
    preferences.setKeepRunningInBackground(enabled === true);
  });

  /** Whether the page that began to sign in has gone. The browser can still complete that, and the next page finds it. */
  let isLeft = false;
  bridge.handle('pkceLogin', async (page, baseURL) => {
    if (isLeft) signIn.cancel(); // there can be one at a time
    isLeft = false;
    const stop = onPageEnd(page, () => {
      isLeft = true;
    });
    try {
      const result = await signIn.login(baseURL);
      if (result.success) bringForward(page); // the browser's link has led to the first window
      return result;
    } finally {
      stop();
    }
  });
  bridge.handle('cancelPkceLogin', () => signIn.cancel());
  bridge.handle('getSecureStorageStatus', async () => (await openSecrets()).probeSecureStorage());
  bridge.handle('getAuthToken', async () => (hasAuthToken() ? (await openSecrets()).readAuthToken() : null));
  bridge.handle('deleteAuthToken', async () => (await openSecrets()).deleteAuthToken());
  bridge.handle('getDeviceId', async () => (await openSecrets()).ensureDeviceId());

  bridge.handle('setToolboxConfig', (_page, config) => {
    if (config.token === null) forgetThreads();
    return toolbox.supervisor.setConfig(config);
  });
  bridge.handle('notifyToolboxNetworkOnline', () => toolbox.supervisor.handleNetworkOnline());
  bridge.handle('toolboxInvoke', (_page, request) => toolbox.invoker.invoke(request));
  bridge.listen('toolboxInvokeCancel', (_page, requestId) => toolbox.invoker.cancel(requestId));
}
