import { join } from 'node:path';
import { registerLinuxDesktopFile, registerLinuxDevDesktopFile } from '@vorn/shell/desktop/linux-launcher';
import type { Installation } from '@vorn/shell/updater/installation';
import { APP_IDENTITY } from './app-identity';

export interface LauncherOptions {
  applicationDir: string;
  /** Null for a checkout. */
  installation: Installation | null;
  /** Starts this application. */
  command: string[];
}

/** Lets the desktop show the application's icon and open the links of its scheme. */
export function registerLauncher({ applicationDir, installation, command }: LauncherOptions) {
  if (process.platform !== 'linux') return;
  const launcher = {
    identity: APP_IDENTITY,
    resourcesDir: join(applicationDir, 'resources'),
    log: (line: string) => console.info('[linux-desktop]', line),
  };
  const program = process.env.APPIMAGE ?? installation?.launcher;
  if (!__VORN_RELEASE_BUILD__) {
    registerLinuxDevDesktopFile({ ...launcher, sourceRoot: installation?.dir ?? applicationDir, command });
  } else if (program) {
    registerLinuxDesktopFile({ ...launcher, appImage: program, clientVersion: __VORN_CLIENT_VERSION__ });
  }
}
