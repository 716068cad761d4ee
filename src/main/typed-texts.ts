import type { Clock } from '@vorn/gateway-api/clock';
import { messageOf } from '@vorn/shell/message-of';
import type { ShellWindow } from '@vorn/shell/shell';
import { type Bridge, onPageEnd } from './bridge';
import type { Secrets } from './secrets';

/** Who types on changes the text all the time. This process may be killed meanwhile. */
const WRITE_DELAY_MS = 500;

type TypedSecrets = Pick<Secrets, 'readTyped' | 'writeTyped'>;

export interface TypedTextsOptions {
  bridge: Bridge;
  clock: Clock;
  openSecrets(): Promise<TypedSecrets>;
}

/**
 * Keeps what is typed in the pages and saved nowhere. When the system ends the application, it ends the browser at the
 * same moment, and no page can save anything more. The next page takes what such a page has left, as it does after a crash.
 */
export class TypedTexts {
  readonly #clock: Clock;
  /** Null until somebody is signed in. The keyring may ask for a password, and isn't opened before that. */
  #secrets: TypedSecrets | null = null;
  /** By page. Null once the user has left the page, and all that it has. */
  readonly #ofPages = new Map<ShellWindow, string | null>();
  /** What ended pages have left. */
  #left: readonly string[] = [];
  #cancelWrite: (() => void) | null = null;

  constructor({ bridge, clock, openSecrets }: TypedTextsOptions) {
    this.#clock = clock;
    bridge.listen('keepTyped', (page, text) => this.#keep(page, text));
    bridge.handle('takeTyped', async () => {
      const secrets = await openSecrets();
      if (!this.#secrets) this.#left = [...secrets.readTyped(), ...this.#left];
      this.#secrets = secrets;
      const left = this.#left;
      this.#left = [];
      this.#writeLater(); // by then, the page has told of them
      return [...left];
    });
  }

  /** Call this when the user leaves the page, whatever is lost. */
  forget(page: ShellWindow) {
    if (this.#ofPages.has(page)) this.#ofPages.set(page, null);
  }

  write() {
    this.#cancelWrite?.();
    this.#cancelWrite = null;
    try {
      this.#secrets?.writeTyped([...this.#left, ...this.#ofPages.values()].flatMap((text) => text || []));
    } catch (error) {
      console.warn('[main] what is typed now would be lost in a crash:', messageOf(error));
    }
  }

  #keep(page: ShellWindow, text: string) {
    const known = this.#ofPages.get(page);
    if (known === null) return;
    this.#ofPages.set(page, text);
    this.#writeLater();
    if (known !== undefined) return;
    const stop = onPageEnd(page, () => {
      stop();
      const last = this.#ofPages.get(page);
      if (last) this.#left = [...this.#left, last];
      this.#ofPages.delete(page);
      this.#writeLater();
    });
  }

  #writeLater() {
    this.#cancelWrite ??= this.#clock.after(WRITE_DELAY_MS, () => this.write());
  }
}
