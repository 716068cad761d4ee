import { join } from 'node:path';
import {
  adaptPackageEntry,
  packageEntryName,
  registerLinuxDesktopFile,
  registerLinuxDevDesktopFile,
  registerWindowEntry,
  removeLinuxDesktopFile,
  windowName,
} from '@vorn/shell/desktop/install-desktop-entry';
import { renewAutostartEntry } from '@vorn/shell/desktop/login-item';
import type { Installation } from '@vorn/shell/updater/installation';
import { APP_IDENTITY, PROTOCOL_SCHEME } from './app-identity';

export interface LauncherOptions {
  applicationDir: string;
  /** Null when the application runs from a checkout. */
  installation: Installation | null;
  pageURL: string;
  /** Returns the command that starts this application. */
  command(): string[];
}

/** A system package brings its own menu entry, which disappears with the package. */
const isSystemPackage = (installation: Installation | null) => installation?.launcher.startsWith('/usr/lib/') === true;

/** Returns the name of the application's menu entry on a Linux desktop. */
export function menuEntryName(installation: Installation | null) {
  return isSystemPackage(installation) ? packageEntryName(APP_IDENTITY) : APP_IDENTITY.executableName;
}

/** Registers the application with a Linux desktop, which then shows its icon and opens links of its scheme. */
export function registerLauncher({ applicationDir, installation, pageURL, command }: LauncherOptions) {
  if (process.platform !== 'linux') return;
  const isWayland = process.env.XDG_SESSION_TYPE === 'wayland';
  const launcher = {
    identity: APP_IDENTITY,
    windowClass: isWayland ? windowName(pageURL) : PROTOCOL_SCHEME,
    resourcesDir: join(applicationDir, 'resources'),
    log: (line: string) => console.info('[linux-desktop]', line),
  };
  if (isWayland) registerWindowEntry({ ...launcher, command: command(), menuEntry: menuEntryName(installation) });
  if (installation) {
    const { launcher: program } = installation;
    renewAutostartEntry({ name: APP_IDENTITY.appName, id: APP_IDENTITY.protocolScheme, command });
    if (isSystemPackage(installation)) {
      removeLinuxDesktopFile(launcher);
      adaptPackageEntry({ ...launcher, program });
    } else registerLinuxDesktopFile({ ...launcher, program, clientVersion: __VORN_CLIENT_VERSION__ });
  } else if (!__VORN_RELEASE_BUILD__) {
    registerLinuxDevDesktopFile({ ...launcher, sourceRoot: applicationDir, command: command() });
  }
}
