/** What the shell offers of the desktop itself; no page is involved in these. `desktop/open-desktop` makes one. */

export interface DesktopOptions {
  /** As people read it, in notifications, the tray and the keyring: "Vorn". */
  name: string;
  /** As machines read it, in file names and on the bus: "vorn". */
  id: string;
  /** The program and arguments that start this application, for opening it at login. */
  command: string[];
  /**
   * Linux: where secrets are kept, "gnome-libsecret", "kwallet", "kwallet5", "kwallet6" or "basic" (nowhere).
   * Without it the desktop in use decides.
   */
  passwordStore?: string;
  /** Hears once of each facility that this desktop lacks, and why. */
  log(message: string): void;
}

export interface MenuItem {
  /** An item without a label is a separator. */
  label?: string;
  enabled?: boolean;
  click?(): void;
  submenu?: MenuItem[];
}

export interface Tray {
  /** The path of a PNG file. */
  icon: string;
  tooltip: string;
  menu: MenuItem[];
}

export interface NotificationOptions {
  title: string;
  body: string;
  onClick(): void;
  /** It is gone: dismissed, clicked, closed by the program, or never shown because this desktop can't. */
  onClose(): void;
}

export interface SecretStorage {
  /** False when no keyring answers: nothing can be encrypted or decrypted then. */
  available(): boolean;
  /** The selected store, for advice and bug reports: "gnome_libsecret", "kwallet6", "basic_text", … */
  backend(): string;
  encrypt(text: string): Uint8Array;
  /** Throws on bytes that it did not make, or made with another keyring. */
  decrypt(bytes: Uint8Array): string;
}

export interface SaveDialogOptions {
  title: string;
  /** The folder and name that the dialog begins with. */
  defaultPath: string;
  /** The one kind of file to save: "Archives" and "zip". */
  filter: { name: string; extension: string };
}

export type PowerEvent = 'suspend' | 'resume';

/** A facility that this desktop lacks answers false or null instead of failing; the application goes on without it. */
export interface Desktop {
  /** Hands a link to the program that the user chose for its scheme. Fails when the system refuses it. */
  openExternal(url: string): Promise<void>;
  /** Whether some program opens the links of this scheme. */
  opensLinks(scheme: string): Promise<boolean>;
  /** Opens a file with the program that the user chose for its kind. Fails when the system refuses it. */
  openFile(path: string): Promise<void>;
  /** Shows a file or folder in the file manager, selected where that can do so. Fails without a file manager. */
  revealFile(path: string): Promise<void>;
  /** Null when the user cancelled, or when there is no dialog to show. */
  chooseFolder(options: { title?: string }): Promise<string | null>;
  /** Null when the user cancelled. Fails with a text for the user when there is no dialog to show. */
  chooseSavePath(options: SaveDialogOptions): Promise<string | null>;
  /** Puts a text before the user, and waits until it was read. It needs no page and no browser. */
  alert(text: string): Promise<void>;
  notify(options: NotificationOptions): { close(): void };
  /** Puts the icon into the tray or replaces it; false while there is no tray. One that starts later shows it, too. */
  setTray(tray: Tray): Promise<boolean>;
  /** Asks the keyring at the first call, which may ask the user to unlock it; later calls get the same storage. */
  openSecrets(): Promise<SecretStorage>;
  opensAtLogin(): Promise<boolean>;
  setOpenAtLogin(enabled: boolean): Promise<void>;
  onPower(listener: (event: PowerEvent) => void): () => void;
  /** Ends every connection to the desktop. */
  close(): void;
}
