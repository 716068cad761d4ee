import type { BusObject } from './bus';
import type { DesktopContext } from './context';
import type { KeyringEntry } from './secret-storage';

const SERVICE: BusObject = {
  service: 'org.freedesktop.secrets',
  path: '/org/freedesktop/secrets',
  interface: 'org.freedesktop.Secret.Service',
};
const PROMPT = 'org.freedesktop.Secret.Prompt';
/** The path that stands for "no object" in replies. */
const NONE = '/';

type PromptOutcome = [dismissed: boolean, result: unknown];

/** Opens an entry in the GNOME keyring, or in another program that implements the Secret Service. */
export async function openSecretService({ name, id, sessionBus }: DesktopContext): Promise<KeyringEntry> {
  const bus = await sessionBus();
  const attributes = { application: id, purpose: 'encryption-key' };
  /** Functions that take the outcome, by the path of their prompt. */
  const prompts = new Map<string, (outcome: PromptOutcome) => void>();

  await bus.onSignal<PromptOutcome>({ ...SERVICE, interface: PROMPT, member: 'Completed' }, (path, ...outcome) =>
    prompts.get(path)?.(outcome),
  );
  const endPrompts = () => {
    for (const end of prompts.values()) end([true, null]);
  };
  await bus.onOwnerChange(SERVICE.service, (owner) => owner || endPrompts());
  bus.onClose(endPrompts);

  const [, session] = await bus.call<[unknown, string]>(SERVICE, 'OpenSession', 'sv', ['plain', ['s', '']]);

  /** Shows the prompt with which the user unlocks or creates the keyring, and waits for them. */
  async function prompt(path: string): Promise<unknown> {
    if (path === NONE) return null;
    const outcome = new Promise<PromptOutcome>((resolve) => prompts.set(path, resolve));
    await bus.call({ ...SERVICE, path, interface: PROMPT }, 'Prompt', 's', ['']);
    const [dismissed, result] = await outcome;
    if (dismissed) throw new Error('the user left it locked');
    return result;
  }

  async function unlock(path: string) {
    const [, needed] = await bus.call<[string[], string]>(SERVICE, 'Unlock', 'ao', [[path]]);
    await prompt(needed);
  }

  async function openCollection(): Promise<string> {
    const [existing] = await bus.call<[string]>(SERVICE, 'ReadAlias', 's', ['default']);
    if (existing !== NONE) {
      await unlock(existing);
      return existing;
    }
    const label = { 'org.freedesktop.Secret.Collection.Label': 'Default keyring' };
    const [made, needed] = await bus.call<[string, string]>(SERVICE, 'CreateCollection', 'a{sv}s', [label, 'default']);
    return made === NONE ? ((await prompt(needed)) as string) : made;
  }

  return {
    async read() {
      const [unlocked, locked] = await bus.call<[string[], string[]]>(SERVICE, 'SearchItems', 'a{ss}', [attributes]);
      const path = unlocked[0] ?? locked[0];
      if (path === undefined) return null;
      if (unlocked[0] === undefined) await unlock(path);
      const item = { ...SERVICE, path, interface: 'org.freedesktop.Secret.Item' };
      const [[, , value]] = await bus.call<[[string, Buffer, Buffer, string]]>(item, 'GetSecret', 'o', [session]);
      return value.toString('utf8');
    },
    async write(text) {
      const collection = {
        ...SERVICE,
        path: await openCollection(),
        interface: 'org.freedesktop.Secret.Collection',
      };
      const properties = [
        ['org.freedesktop.Secret.Item.Label', ['s', `${name} encryption key`]],
        ['org.freedesktop.Secret.Item.Attributes', ['a{ss}', attributes]],
      ];
      const secret = [session, Buffer.alloc(0), Buffer.from(text), 'text/plain'];
      const values = [properties, secret, true];
      const [, needed] = await bus.call<[string, string]>(collection, 'CreateItem', 'a{sv}(oayays)b', values);
      await prompt(needed);
    },
  };
}
