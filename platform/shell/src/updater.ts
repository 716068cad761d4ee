/** The updater of the desktop shell as the main process sees it; `updater/open-updater` makes one. */

export interface UpdaterEvents {
  checking(): void;
  /** There is a newer version: its download has begun. */
  available(version: string): void;
  notAvailable(): void;
  /** A check, a download or an installation failed; the running version goes on. */
  error(message: string): void;
  /** How much of the download is done, in steps of some whole percents. */
  progress(percent: number): void;
  /** The update is complete and verified: it is installed when the application quits. */
  downloaded(version: string): void;
}

/**
 * Keeps the application up to date from a feed, a folder on a web server. It downloads what it finds by itself, in the
 * background.
 */
export interface Updater {
  /** The running version. */
  readonly version: string;
  /** Where the maker's feeds lie. */
  readonly baseURL: string;
  on<E extends keyof UpdaterEvents>(event: E, listener: UpdaterEvents[E]): () => void;
  /** What was downloaded from another feed is not installed any more. */
  setFeedURL(url: string): void;
  /** Returns whether there is a newer version, or fails. A check that still runs is not started twice. */
  checkForUpdates(): Promise<boolean>;
  /** Call it when the application quits: a downloaded update is what starts next. */
  installOnQuit(): Promise<void>;
  /** Starts the application again, in whatever version is installed then, once this process has ended. */
  restartAfterExit(): void;
}
