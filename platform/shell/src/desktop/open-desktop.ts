import type { Desktop, DesktopOptions, SecretStorage } from '../desktop';
import { createContext } from './context';
import { createFolderDialog } from './folder-dialog';
import { createLoginItem } from './login-item';
import { createNotifications } from './notifications';
import { openExternal } from './open-external';
import { createPowerMonitor } from './power';
import { openSecretStorage } from './secret-storage';
import { createTray } from './tray';

/** Connects to nothing yet: each facility does that when it is first used. */
export function openDesktop(options: DesktopOptions): Desktop {
  const context = createContext(options);
  const power = createPowerMonitor(context);
  let secrets: Promise<SecretStorage> | null = null;
  return {
    openExternal,
    chooseFolder: createFolderDialog(context),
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
