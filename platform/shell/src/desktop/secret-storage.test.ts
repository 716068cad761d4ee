import type { InterfaceDescriptor } from 'dbus-native';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createSecretStorage, openSecretStorage, selectBackend } from './secret-storage';
import { startTestBus } from './test-bus';

const key = Buffer.alloc(32, 7);

describe('encryption', () => {
  const storage = createSecretStorage(key, 'gnome_libsecret');

  test('gives back every text, and never the same bytes twice', () => {
    for (const text of ['', 'token', 'žluťoučký 🐎'.repeat(1000)]) {
      expect(storage.decrypt(storage.encrypt(text))).toBe(text);
    }
    expect(storage.encrypt('token')).not.toEqual(storage.encrypt('token'));
  });

  test('refuses bytes that were changed, cut, written in the clear or encrypted with another key', () => {
    const bytes = storage.encrypt('a token');
    for (const index of bytes.keys()) {
      const changed = Uint8Array.from(bytes);
      changed[index] = (changed[index] ?? 0) ^ 1;
      expect(() => storage.decrypt(changed), `byte ${index}`).toThrow();
    }
    for (const length of bytes.keys()) expect(() => storage.decrypt(bytes.subarray(0, length))).toThrow();
    expect(() => storage.decrypt(Buffer.from('a-token-that-was-stored-without-a-keyring'))).toThrow();
    expect(() => createSecretStorage(Buffer.alloc(32, 8), '').decrypt(bytes)).toThrow();
  });
});

test.each([
  ['basic', { XDG_CURRENT_DESKTOP: 'KDE' }, 'basic_text'],
  ['gnome-libsecret', {}, 'gnome_libsecret'],
  ['kwallet5', { XDG_CURRENT_DESKTOP: 'GNOME' }, 'kwallet5'],
  [undefined, { XDG_CURRENT_DESKTOP: 'KDE', KDE_SESSION_VERSION: '5' }, 'kwallet5'],
  [undefined, { XDG_CURRENT_DESKTOP: 'KDE', KDE_SESSION_VERSION: '6' }, 'kwallet6'],
  [undefined, { XDG_CURRENT_DESKTOP: 'ubuntu:GNOME' }, 'gnome_libsecret'],
  [undefined, { XDG_CURRENT_DESKTOP: 'sway' }, null],
  ['a misspelt store', { XDG_CURRENT_DESKTOP: 'XFCE' }, 'gnome_libsecret'],
])('the setting %s and the desktop %j select %s', (setting, env, backend) => {
  expect(selectBackend(setting, env)).toBe(backend);
});

describe('the keyring', () => {
  let bus: Awaited<ReturnType<typeof startTestBus>>;
  beforeEach(async () => {
    bus = await startTestBus();
  });
  afterEach(() => bus.close());

  const open = (passwordStore?: string) => openSecretStorage({ ...bus.context, passwordStore }, 'linux');

  test.each([
    ['gnome-libsecret', 'gnome_libsecret', startSecretService],
    ['kwallet6', 'kwallet6', startKWallet],
  ])('%s keeps the key from one start to the next, once the user has unlocked it', async (setting, backend, start) => {
    const keyring = await start();
    const first = await open(setting);
    expect([first.available(), first.backend()]).toEqual([true, backend]);
    const bytes = first.encrypt('a token');

    expect((await open(setting)).decrypt(bytes)).toBe('a token');

    keyring.userUnlocks = false;
    const locked = await open(setting);
    expect([locked.available(), locked.backend()]).toEqual([false, backend]);
    expect(() => locked.encrypt('a token')).toThrow();
    expect(bus.missing).toEqual(['usable keyring']);

    keyring.userUnlocks = true;
    expect((await open(setting)).decrypt(bytes)).toBe('a token');
  });

  test('is named when somebody chose it, or when it answers', async () => {
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'sway');
    expect((await open('gnome-libsecret')).backend()).toBe('gnome_libsecret');
    expect((await open()).backend()).toBe('basic_text');
    (await startSecretService()).userUnlocks = false;
    expect((await open()).backend()).toBe('gnome_libsecret');
    expect((await open('basic')).backend()).toBe('basic_text');
    vi.unstubAllEnvs();
  });

  /** Starts a keyring that is locked before every use. Its items have paths like "/item/1". */
  async function startSecretService() {
    const keyring = { userUnlocks: true };
    const items: { attributes: object; secret: unknown[] }[] = [];
    const service = 'org.freedesktop.Secret';
    const program = await bus.startProgram(null);
    const serve = (path: string, name: string, methods: InterfaceDescriptor['methods'], object: object) =>
      program.exportInterface(object, path, { name: `${service}.${name}`, methods });

    serve(
      '/org/freedesktop/secrets',
      'Service',
      {
        OpenSession: ['sv', 'vo', [], []],
        SearchItems: ['a{ss}', 'aoao', [], []],
        Unlock: ['ao', 'aoo', [], []],
        ReadAlias: ['s', 'o', [], []],
      },
      {
        OpenSession: () => [['s', ''], '/session'],
        SearchItems: (wanted: object) => {
          const found = items.flatMap(({ attributes }, index) =>
            JSON.stringify(attributes) === JSON.stringify(wanted) ? `/item/${index}` : [],
          );
          return [[], found];
        },
        Unlock: () => [[], '/prompt'],
        ReadAlias: () => '/collection',
      },
    );
    serve(
      '/prompt',
      'Prompt',
      { Prompt: ['s', '', [], []] },
      {
        Prompt() {
          program.sendSignal('/prompt', `${service}.Prompt`, 'Completed', 'bv', [!keyring.userUnlocks, ['s', '']]);
          return null;
        },
      },
    );
    serve(
      '/collection',
      'Collection',
      { CreateItem: ['a{sv}(oayays)b', 'oo', [], []] },
      {
        CreateItem(properties: Record<string, object>, secret: unknown[]) {
          const path = `/item/${items.length}`;
          items.push({ attributes: properties[`${service}.Item.Attributes`] ?? {}, secret });
          serve(path, 'Item', { GetSecret: ['o', '(oayays)', [], []] }, { GetSecret: () => secret });
          return [path, '/'];
        },
      },
    );
    await program.requestName('org.freedesktop.secrets', 0);
    return keyring;
  }

  async function startKWallet() {
    const keyring = { userUnlocks: true };
    const passwords = new Map<string, string>();
    const description: InterfaceDescriptor = {
      name: 'org.kde.KWallet',
      methods: {
        networkWallet: ['', 's', [], []],
        open: ['sxs', 'i', [], []],
        hasEntry: ['isss', 'b', [], []],
        createFolder: ['iss', 'b', [], []],
        readPassword: ['isss', 's', [], []],
        writePassword: ['issss', 'i', [], []],
      },
    };
    await bus.startProgram('org.kde.kwalletd6', {
      '/modules/kwalletd6': [
        description,
        {
          networkWallet: () => 'kdewallet',
          open: (wallet: string) => (keyring.userUnlocks && wallet === 'kdewallet' ? 4 : -1),
          hasEntry: (_handle: number, folder: string, entry: string) => passwords.has(`${folder}/${entry}`),
          createFolder: () => true,
          readPassword: (_handle: number, folder: string, entry: string) => passwords.get(`${folder}/${entry}`) ?? '',
          writePassword(handle: number, folder: string, entry: string, text: string) {
            passwords.set(`${folder}/${entry}`, text);
            return handle === 4 ? 0 : -1;
          },
        },
      ],
    });
    return keyring;
  }
});
