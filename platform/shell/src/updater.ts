/** The interface of the shell's updater for the main process. `updater/open-updater` implements it. */

export interface UpdaterEvents {
  checking(): void;
  /** There is a newer version, and its download has begun. */
  available(version: string): void;
  notAvailable(): void;
  /** A check, a download or an installation has failed. The running version goes on. */
  error(message: string): void;
  /** How much has been downloaded, as a whole number. */
  progress(percent: number): void;
  /** The update is complete and verified. It is installed when the application quits. */
  downloaded(version: string): void;
}

/**
 * Updates the application from a feed, which is a folder on a web server. New versions are downloaded in the background
 * without being asked for.
 */
export interface Updater {
  /** The running version. */
  readonly version: string;
  /** The address below which all feeds are. */
  readonly baseURL: string;
  on<E extends keyof UpdaterEvents>(event: E, listener: UpdaterEvents[E]): () => void;
  /** Changes the feed. An update that was downloaded from another feed is no longer installed. */
  setFeedURL(url: string): void;
  /** Resolves to whether there is a newer version. A check that is still running is not repeated. */
  checkForUpdates(): Promise<boolean>;
  /** Call this when the application quits. The downloaded update then starts next. */
  installOnQuit(): Promise<void>;
}
