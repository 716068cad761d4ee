import type { BusObject } from './bus';
import type { DesktopContext } from './context';
import type { KeyringEntry } from './secret-storage';

const SERVICES = {
  kwallet: ['org.kde.kwalletd', '/modules/kwalletd'],
  kwallet5: ['org.kde.kwalletd5', '/modules/kwalletd5'],
  kwallet6: ['org.kde.kwalletd6', '/modules/kwalletd6'],
} as const;

/** The folder that KDE's programs keep their passwords in. */
const FOLDER = 'Passwords';

/** An entry in the wallet that KDE uses for the network's passwords. */
export async function openKWallet(
  { name, id, sessionBus }: DesktopContext,
  version: keyof typeof SERVICES,
): Promise<KeyringEntry> {
  const bus = await sessionBus();
  const [service, path] = SERVICES[version];
  const daemon: BusObject = { service, path, interface: 'org.kde.KWallet' };

  const [wallet] = await bus.call<[string]>(daemon, 'networkWallet');
  // Waits while the user unlocks the wallet.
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
      await bus.call(daemon, 'createFolder', 'iss', [handle, FOLDER, name]); // changes nothing when it exists
      const [failure] = await bus.call<[number]>(daemon, 'writePassword', 'issss', [handle, FOLDER, id, text, name]);
      if (failure !== 0) throw new Error('the wallet did not take the key');
    },
  };
}
