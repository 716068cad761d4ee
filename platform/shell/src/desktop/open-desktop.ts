import type { Desktop, DesktopOptions, SecretStorage } from '../desktop';
import { createAlert } from './alert';
import { createContext } from './context';
import { createFileManager } from './file-manager';
import { createLinkPrograms } from './link-programs';
import { createLoginItem } from './login-item';
import { createNotifications } from './notifications';
import { openExternal, openFile } from './open-external';
import { createPathDialogs } from './path-dialogs';
import { createPowerMonitor } from './power';
import { openSecretStorage } from './secret-storage';
import { createTray } from './tray';

/** Returns the desktop's features. Each connects only when it is first used. */
export function openDesktop(options: DesktopOptions): Desktop {
  const context = createContext(options);
  const power = createPowerMonitor(context);
  let secrets: Promise<SecretStorage> | null = null;
  return {
    openExternal,
    openFile,
    opensLinks: createLinkPrograms(context),
    revealFile: createFileManager(context),
    ...createPathDialogs(context),
    alert: createAlert(context),
    notify: createNotifications(context),
    setTray: createTray(context),
    openSecrets() {
      secrets ??= openSecretStorage(context);
      return secrets;
    },
    ...createLoginItem(context),
    onPower: power.onPower,
    close() {
      power.close();
      context.close();
    },
  };
}
