import type { DevToolsSession } from './devtools';

/**
 * The permissions that a page can ask for. "storage-access" is missing: only frames of other sites ask for it, and
 * setting it takes long.
 */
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
  // requests to this machine and to the local network; in some browsers, the first name covers all of them
  'local-network-access',
  'local-network',
  'loopback-network',
];

/** Decides all permissions in advance, so that the browser never asks the user. */
export async function setPermissions(browser: DevToolsSession, decide: (name: string) => boolean): Promise<void> {
  const set = (name: string) =>
    browser.send('Browser.setPermission', {
      permission: { name },
      setting: decide(name) ? 'granted' : 'denied',
    });
  // A browser that doesn't know a name rejects it, and never asks for that permission.
  await Promise.allSettled(PERMISSIONS.map(set));
}
