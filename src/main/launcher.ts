import { join } from 'node:path';
import {
  registerLinuxDesktopFile,
  registerLinuxDevDesktopFile,
  removeLinuxDesktopFile,
} from '@vorn/shell/desktop/linux-launcher';
import type { Installation } from '@vorn/shell/updater/installation';
import { APP_IDENTITY } from './app-identity';

export interface LauncherOptions {
  applicationDir: string;
  /** Null when the application runs from a checkout. */
  installation: Installation | null;
  /** The command that starts this application. */
  command: string[];
}

/** Registers the application with a Linux desktop, which then shows its icon and opens links of its scheme. */
export function registerLauncher({ applicationDir, installation, command }: LauncherOptions) {
  if (process.platform !== 'linux') return;
  const launcher = {
    identity: APP_IDENTITY,
    resourcesDir: join(applicationDir, 'resources'),
    log: (line: string) => console.info('[linux-desktop]', line),
  };
  if (installation) {
    const { launcher: program } = installation;
    // A system package brings its own menu entry, which disappears with the package.
    if (program.startsWith('/usr/lib/')) removeLinuxDesktopFile(launcher);
    else registerLinuxDesktopFile({ ...launcher, program, clientVersion: __VORN_CLIENT_VERSION__ });
  } else if (!__VORN_RELEASE_BUILD__) {
    registerLinuxDevDesktopFile({ ...launcher, sourceRoot: applicationDir, command });
  }
}
