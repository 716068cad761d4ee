import type { BusObject } from './bus';
import type { DesktopContext } from './context';
import type { KeyringEntry } from './secret-storage';

const SERVICES = {
  kwallet: ['org.kde.kwalletd', '/modules/kwalletd'],
  kwallet5: ['org.kde.kwalletd5', '/modules/kwalletd5'],
  kwallet6: ['org.kde.kwalletd6', '/modules/kwalletd6'],
} as const;

/** The wallet's folder for passwords of KDE programs. */
const FOLDER = 'Passwords';

/** Opens an entry in KDE's wallet for network passwords. */
export async function openKWallet(
  { name, id, sessionBus }: DesktopContext,
  version: keyof typeof SERVICES,
): Promise<KeyringEntry> {
  const bus = await sessionBus();
  const [service, path] = SERVICES[version];
  const daemon: BusObject = { service, path, interface: 'org.kde.KWallet' };

  const [wallet] = await bus.call<[string]>(daemon, 'networkWallet');
  // Takes as long as the user needs to unlock the wallet.
  const [handle] = await bus.call<[number]>(daemon, 'open', 'sxs', [wallet, 0, name], 0);
  if (handle < 0) throw new Error('the user left it locked');

  return {
    async read() {
      const entry = [handle, FOLDER, id, name];
      const [exists] = await bus.call<[boolean]>(daemon, 'hasEntry', 'isss', entry);
      if (!exists) return null;
      const [text] = await bus.call<[string]>(daemon, 'readPassword', 'isss', entry);
      return text;
    },
    async write(text) {
      await bus.call(daemon, 'createFolder', 'iss', [handle, FOLDER, name]); // has no effect if the folder exists
      const [failure] = await bus.call<[number]>(daemon, 'writePassword', 'issss', [handle, FOLDER, id, text, name]);
      if (failure !== 0) throw new Error('the wallet did not take the key');
    },
  };
}
