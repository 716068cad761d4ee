/** What the shell offers of the desktop itself; no page is involved in these. */

export interface MenuItem {
  label?: string;
  enabled?: boolean;
  click?(): void;
  submenu?: MenuItem[];
}

export interface NotificationOptions {
  title: string;
  body: string;
  onClick(): void;
  onClose(): void;
}

export interface SecretStorage {
  available(): boolean;
  /** The name of the store behind it, for the user and for bug reports. */
  backend(): string;
  encrypt(text: string): Uint8Array;
  decrypt(bytes: Uint8Array): string;
}

export type PowerEvent = 'suspend' | 'resume';

/** A facility that this desktop lacks answers false or null instead of failing; the application goes on without it. */
export interface Desktop {
  openExternal(url: string): Promise<void>;
  chooseFolder(options: { title?: string }): Promise<string | null>;
  /** Null when the desktop shows no notifications. */
  notify(options: NotificationOptions): { close(): void } | null;
  /** False when there is no tray to put it in. */
  setTray(tray: { icon: string; tooltip: string; menu: MenuItem[] }): Promise<boolean>;
  readonly secrets: SecretStorage;
  onPower(listener: (event: PowerEvent) => void): () => void;
  /** Ends every connection to the desktop. */
  close(): void;
}
