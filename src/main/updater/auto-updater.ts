import type { Clock } from '@vorn/gateway-api/clock';
import { COHORTS, DEFAULT_COHORT, type UpdateCohort } from '@vorn/shared/update-cohorts';
import { messageOf } from '@vorn/shell/message-of';
import type { ShellWindow } from '@vorn/shell/shell';
import type { Updater } from '@vorn/shell/updater';
import type { Installation } from '@vorn/shell/updater/installation';
import { type Bridge, emit } from '../bridge';

/** How often to look whether the files of the running version are still there. */
const FILES_INTERVAL_MS = 5000;
const CHECK_INTERVAL_MS: Record<UpdateCohort, number> = { prod: 6 * 60 * 60_000, staging: 15 * 60_000 };

/** All fields are null until they have a value. */
export interface UpdaterState {
  status: 'disabled' | 'idle' | 'checking' | 'available' | 'not-available' | 'error' | 'downloading' | 'downloaded';
  /** ISO times of when the last check began, and of when a check last had a result. */
  lastCheckedAt: string | null;
  lastResultAt: string | null;
  availableVersion: string | null;
  downloadedVersion: string | null;
  downloadPercent: number | null;
  /** The latest error. It stays when a later check succeeds. */
  lastError: string | null;
}

export interface UpdaterReport extends UpdaterState {
  enabled: boolean;
  feedURL: string | null;
}

export interface AutoUpdaterOptions {
  /** Null if this build can't update itself. */
  updater: Updater | null;
  bridge: Bridge;
  clock: Clock;
  activeWindow(): ShellWindow | null;
  /** Null when the application runs from a checkout. */
  installation: Pick<Installation, 'replacement'> | null;
  /** Starts the application anew, which installs a downloaded update. Resolves to false if the user stays. */
  restart(): Promise<boolean>;
}

/**
 * Decides when to look for updates and in which feed, and tells the pages. The updater of the shell does the rest. Also
 * offers a restart when the files of the running version were replaced, since it then fails piece by piece.
 */
export class AutoUpdater {
  readonly #options: AutoUpdaterOptions;
  #currentCohort = DEFAULT_COHORT;
  #stopPeriodicCheck = () => {};
  #stopWatchingFiles = () => {};
  /** The version that has replaced the files of the running one. */
  #replacement: string | null = null;
  readonly #state: UpdaterState = {
    status: 'disabled',
    lastCheckedAt: null,
    lastResultAt: null,
    availableVersion: null,
    downloadedVersion: null,
    downloadPercent: null,
    lastError: null,
  };

  constructor(options: AutoUpdaterOptions) {
    this.#options = options;
    const { bridge, updater, installation, restart } = options;
    bridge.handle('setUpdateCohort', (_page, cohort) => this.#setCohort(cohort));
    bridge.handle('checkForUpdateManual', () => this.checkForUpdatesManual());
    bridge.handle('getDownloadedUpdate', () => {
      const { status, downloadedVersion } = this.#state;
      return status === 'downloaded' ? downloadedVersion : this.#replacement;
    });
    if (installation) {
      bridge.handle('quitAndInstallUpdate', async () => {
        await restart();
      });
      this.#watchFiles(installation);
    }
    if (!updater) return;

    this.#state.status = 'idle';
    updater.setFeedURL(this.#feedURL(updater));
    this.#follow(updater);
    bridge.handle('checkForUpdate', async () => {
      await updater.checkForUpdates();
    });
    this.#check('initial check');
    this.#armPeriodicCheck();
  }

  /** Returns the updater's state for bug reports. */
  getUpdaterState(): UpdaterReport {
    const { updater } = this.#options;
    return { ...this.#state, enabled: updater !== null, feedURL: updater && this.#feedURL(updater) };
  }

  /** Checks for updates at the user's request, and reports also that there is none. */
  checkForUpdatesManual(): void {
    const { updater } = this.#options;
    this.#check('manual check', (available) => {
      if (!available && updater) this.#tellPage('onUpdateNotAvailable', updater.version);
    });
  }

  /** Starts another version if one is ready. Returns false if there is none, or if the user stays. */
  async installStagedUpdate(): Promise<boolean> {
    const { installation, restart } = this.#options;
    const version = this.#state.status === 'downloaded' ? this.#state.downloadedVersion : installation?.replacement();
    if (!version) return false;
    console.info(`[updater] installing staged update ${version}`);
    return restart();
  }

  /** Installs a downloaded update while the application quits. */
  async close(): Promise<void> {
    this.#stopPeriodicCheck();
    this.#stopWatchingFiles();
    await this.#options.updater?.installOnQuit();
  }

  #feedURL({ baseURL }: Updater) {
    return new URL(`desktop/channels/${this.#currentCohort}/`, baseURL).href;
  }

  #setCohort(cohort: UpdateCohort) {
    if (!COHORTS.includes(cohort)) throw new Error(`updater-set-cohort: invalid cohort ${cohort}`);
    if (cohort === this.#currentCohort) return;
    this.#currentCohort = cohort;
    const { updater } = this.#options;
    if (!updater) return;
    updater.setFeedURL(this.#feedURL(updater));
    this.#check('cohort-change check');
    this.#armPeriodicCheck();
  }

  #armPeriodicCheck() {
    this.#stopPeriodicCheck();
    this.#stopPeriodicCheck = this.#options.clock.after(CHECK_INTERVAL_MS[this.#currentCohort], () => {
      this.#check('periodic check');
      this.#armPeriodicCheck();
    });
  }

  #check(occasion: string, onResult?: (available: boolean) => void) {
    this.#options.updater?.checkForUpdates().then(onResult, (error) => {
      console.warn(`[updater] ${occasion} failed: ${messageOf(error)}`);
    });
  }

  #watchFiles(installation: Pick<Installation, 'replacement'>) {
    this.#stopWatchingFiles = this.#options.clock.after(FILES_INTERVAL_MS, () => {
      this.#watchFiles(installation);
      const version = installation.replacement();
      const isNews = version !== this.#replacement;
      this.#replacement = version;
      if (version === null || !isNews) return;
      console.warn('[updater] the files of the running version are gone');
      this.#tellPage('onUpdateDownloaded', version);
    });
  }

  #follow(updater: Updater) {
    const now = () => new Date(this.#options.clock.now()).toISOString();
    const become = (change: Partial<UpdaterState>, line: string) => {
      Object.assign(this.#state, change);
      console.info(`[updater] ${line}`);
    };
    updater.on('checking', () => become({ status: 'checking', lastCheckedAt: now() }, 'checking'));
    updater.on('available', (version) => {
      const change = { status: 'available', lastResultAt: now(), availableVersion: version } as const;
      become(change, `update-available ${version}`);
    });
    updater.on('notAvailable', () => {
      become({ status: 'not-available', lastResultAt: now(), availableVersion: null }, 'up to date');
    });
    updater.on('error', (message) => {
      become({ status: 'error', lastResultAt: now(), lastError: message }, `error: ${message}`);
    });
    updater.on('progress', (percent) => {
      become({ status: 'downloading', downloadPercent: percent }, `downloading ${percent}%`);
    });
    updater.on('downloaded', (version) => {
      const change = { status: 'downloaded', downloadedVersion: version, downloadPercent: 100 } as const;
      become({ ...change, lastResultAt: now() }, `update-downloaded ${version}`);
      this.#tellPage('onUpdateDownloaded', version);
    });
  }

  #tellPage(event: 'onUpdateDownloaded' | 'onUpdateNotAvailable', version: string) {
    const window = this.#options.activeWindow();
    if (window) emit(window, event, { version });
  }
}
