import { join } from 'node:path';
import { registerLinuxDesktopFile, registerLinuxDevDesktopFile } from '@vorn/shell/desktop/linux-launcher';
import { APP_IDENTITY } from './identity';

export interface LauncherOptions {
  applicationDir: string;
  /** Starts this application. */
  command: string[];
}

/** Lets the desktop show the application's icon and open the links of its scheme. */
export function registerLauncher({ applicationDir, command }: LauncherOptions) {
  if (process.platform !== 'linux') return;
  const launcher = {
    identity: APP_IDENTITY,
    resourcesDir: join(applicationDir, 'resources'),
    log: (line: string) => console.info('[linux-desktop]', line),
  };
  const appImage = process.env.APPIMAGE;
  if (!__RELEASE_BUILD__) registerLinuxDevDesktopFile({ ...launcher, sourceRoot: applicationDir, command });
  else if (appImage) registerLinuxDesktopFile({ ...launcher, appImage, clientVersion: __CLIENT_VERSION__ });
}
