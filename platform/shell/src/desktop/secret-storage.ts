import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import type { SecretStorage } from '../desktop';
import type { DesktopContext } from './context';
import { openKWallet } from './kwallet';
import { openSecretService } from './secret-service';

/** A single text in the user's keyring. */
export interface KeyringEntry {
  read(): Promise<string | null>;
  /** Replaces what was stored. */
  write(text: string): Promise<void>;
}

type Backend = 'basic_text' | 'gnome_libsecret' | 'kwallet' | 'kwallet5' | 'kwallet6';

/** Opens the storage for secrets. They are encrypted with a random key, and only that key is kept in the keyring. */
export async function openSecretStorage(
  context: DesktopContext,
  platform: NodeJS.Platform = process.platform,
): Promise<SecretStorage> {
  if (platform !== 'linux') return openWith(context, platform, () => openNativeEntry(context));
  const backend = selectBackend(context.passwordStore, process.env);
  switch (backend) {
    case 'basic_text':
      return createSecretStorage(null, backend);
    case 'kwallet':
    case 'kwallet5':
    case 'kwallet6':
      return openWith(context, backend, () => openKWallet(context, backend));
    case 'gnome_libsecret':
      return openWith(context, backend, () => openSecretService(context));
    case null:
      return openWith(context, 'gnome_libsecret', () => openSecretService(context), 'basic_text');
  }
}

async function openWith(
  context: DesktopContext,
  backend: string,
  openEntry: () => Promise<KeyringEntry>,
  withoutKeyring = backend,
): Promise<SecretStorage> {
  let found = withoutKeyring;
  try {
    const entry = await openEntry();
    found = backend;
    return createSecretStorage(await readKey(entry), backend);
  } catch (error) {
    context.missing('usable keyring', error);
    return createSecretStorage(null, found);
  }
}

/** Returns the keyring that the setting names, else that of the desktop; null if both are unknown. */
export function selectBackend(setting: string | undefined, env: NodeJS.ProcessEnv): Backend | null {
  switch (setting) {
    case 'basic':
      return 'basic_text';
    case 'gnome-libsecret':
      return 'gnome_libsecret';
    case 'kwallet':
    case 'kwallet5':
    case 'kwallet6':
      return setting;
  }
  const desktop = env.XDG_CURRENT_DESKTOP ?? '';
  if (/kde/i.test(desktop)) return env.KDE_SESSION_VERSION === '5' ? 'kwallet5' : 'kwallet6';
  return /gnome|unity|cinnamon|xfce|mate|budgie|pantheon|deepin|ukui/i.test(desktop) ? 'gnome_libsecret' : null;
}

async function openNativeEntry({ name, id }: DesktopContext): Promise<KeyringEntry> {
  const { AsyncEntry } = await import('@napi-rs/keyring');
  const entry = new AsyncEntry(name, id);
  return { read: () => entry.getPassword(), write: (text) => entry.setPassword(text) };
}

const KEY_BYTES = 32;

async function readKey(entry: KeyringEntry): Promise<Buffer> {
  const key = Buffer.from((await entry.read()) ?? (await makeKey(entry)), 'base64');
  if (key.length !== KEY_BYTES) throw new Error('its entry holds no key');
  return key;
}

/** Stores a new key. Returns the one that is stored afterwards, which another profile may have replaced. */
async function makeKey(entry: KeyringEntry): Promise<string> {
  await entry.write(randomBytes(KEY_BYTES).toString('base64'));
  return (await entry.read()) ?? '';
}

const CIPHER = 'aes-256-gcm';
/** The first byte of every ciphertext. No printable text begins with it, so unencrypted secrets can be recognised. */
const FORMAT = 1;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

/** Without a `key`, nothing can be encrypted or decrypted. */
export function createSecretStorage(key: Uint8Array | null, backend: string): SecretStorage {
  const needKey = () => {
    if (!key) throw new Error('There is no keyring to encrypt with');
    return key;
  };
  return {
    available: () => key !== null,
    backend: () => backend,
    encrypt(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, needKey(), nonce);
      const body = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([Buffer.of(FORMAT), nonce, cipher.getAuthTag(), body]);
    },
    decrypt(bytes) {
      const data = Buffer.from(bytes);
      const [nonceEnd, tagEnd] = [1 + NONCE_BYTES, 1 + NONCE_BYTES + TAG_BYTES];
      if (data[0] !== FORMAT || data.length < tagEnd) throw new Error('These bytes are no encrypted text');
      const decipher = createDecipheriv(CIPHER, needKey(), data.subarray(1, nonceEnd));
      decipher.setAuthTag(data.subarray(nonceEnd, tagEnd));
      return Buffer.concat([decipher.update(data.subarray(tagEnd)), decipher.final()]).toString('utf8');
    },
  };
}
