import type { DevToolsSession } from './devtools';

/** What a page can ask its user for. Only frames of other sites ask for "storage-access", which also takes long to set. */
const PERMISSIONS = [
  'microphone',
  'camera',
  'notifications',
  'clipboard-read',
  'clipboard-write',
  'geolocation',
  'idle-detection',
  'keyboard-lock',
  'local-fonts',
  'midi',
  'persistent-storage',
  'pointer-lock',
  'window-management',
  // requests to the loopback interface and to the local network; the first name covers both in some browsers
  'local-network-access',
  'local-network',
  'loopback-network',
];

/** Decides every permission beforehand, so that the browser never asks the user. */
export async function setPermissions(browser: DevToolsSession, decide: (name: string) => boolean): Promise<void> {
  const set = (name: string) =>
    browser.send('Browser.setPermission', {
      permission: { name },
      setting: decide(name) ? 'granted' : 'denied',
    });
  // a browser that doesn't know a name has nothing to ask for under it
  await Promise.allSettled(PERMISSIONS.map(set));
}
