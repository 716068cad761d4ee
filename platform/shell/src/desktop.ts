/** The shell's interface to the desktop, apart from windows and pages. `desktop/open-desktop` implements it. */

export interface DesktopOptions {
  /** The application's name for people, in notifications, the tray and the keyring: "Vorn". */
  name: string;
  /** The application's name for programs, in file names and on the message bus: "vorn". */
  id: string;
  /** Returns the command that starts this application. Used to open it at login. */
  command(): string[];
  /** Linux: the name of its menu entry, by which desktops find the icon for notifications. By default, it is `id`. */
  menuEntry?: string;
  /**
   * Linux: the keyring for secrets: "gnome-libsecret", "kwallet", "kwallet5", "kwallet6", or "basic" for none. Without
   * it, the desktop decides.
   */
  passwordStore?: string;
  /** Gets one message for each feature that this desktop lacks, with the reason. */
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
  /** Called at a left click by panels that don't open the menu then. */
  click(): void;
}

export interface NotificationOptions {
  title: string;
  body: string;
  onClick(): void;
  /** Called when the notification is gone: dismissed, clicked, closed by the program, or never shown. */
  onClose(): void;
}

export interface SecretStorage {
  /** Whether a keyring is available. Without one, nothing can be encrypted or decrypted. */
  available(): boolean;
  /** The name of the selected keyring, for messages and bug reports: "gnome_libsecret", "kwallet6", "basic_text", … */
  backend(): string;
  encrypt(text: string): Uint8Array;
  /** Throws if the bytes were not encrypted here, or with another keyring. */
  decrypt(bytes: Uint8Array): string;
}

export interface SaveDialogOptions {
  title: string;
  /** The folder and file name with which the dialog opens. */
  defaultPath: string;
  /** The type of file that can be saved, like "Archives" and "zip". */
  filter: { name: string; extension: string };
}

/** After "shutdown", the system waits some seconds until this process has ended. */
export type PowerEvent = 'suspend' | 'resume' | 'shutdown';

/**
 * What a desktop offers. If it lacks a feature, the function returns false or null instead of failing, so that the
 * application can go on.
 */
export interface Desktop {
  /** Opens a link with the program that the user has chosen for its scheme. Rejects if the system refuses. */
  openExternal(url: string): Promise<void>;
  /** Whether any program opens links of this scheme. */
  opensLinks(scheme: string): Promise<boolean>;
  /** Opens a file with the program that the user has chosen for its type. Rejects if the system refuses. */
  openFile(path: string): Promise<void>;
  /** Shows a file or folder in the file manager, and selects it if possible. Rejects if there is no file manager. */
  revealFile(path: string): Promise<void>;
  /** Resolves to null if the user cancels, or if there is no dialog. */
  chooseFolder(options: { title?: string }): Promise<string | null>;
  /** Resolves to null if the user cancels. Rejects with a message for the user if there is no dialog. */
  chooseSavePath(options: SaveDialogOptions): Promise<string | null>;
  /** Shows a message and waits until the user has read it. Needs no page and no browser. */
  alert(text: string): Promise<void>;
  notify(options: NotificationOptions): { close(): void };
  /** Shows or replaces the tray icon. Resolves to false without a tray; one that starts later still shows the icon. */
  setTray(tray: Tray): Promise<boolean>;
  /** Opens the keyring, for which the user may have to unlock it. Later calls return the same storage. */
  openSecrets(): Promise<SecretStorage>;
  opensAtLogin(): Promise<boolean>;
  setOpenAtLogin(enabled: boolean): Promise<void>;
  onPower(listener: (event: PowerEvent) => void): () => void;
  /** Closes all connections to the desktop. */
  close(): void;
}
