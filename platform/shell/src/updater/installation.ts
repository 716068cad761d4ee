import { execFile, spawn } from 'node:child_process';
import { existsSync, fstatSync, openSync, readFileSync, readlinkSync, statSync } from 'node:fs';
import { lstat, open, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { makePrivateFolder } from '../single-instance';
import { isNewer, type UpdateManifest } from './manifest';

/** The settings for updates in a version's `package.json`. Both are empty for a version without updates. */
interface UpdateSettings {
  /** The address below which all feeds are. */
  url: string;
  /** The public key that verifies updates, in PEM. */
  publicKey: string;
}

/**
 * An installed application, however it was installed. Its folder contains:
 *
 *     vorn              `launcher.sh`; a development build has another name
 *     current           the version that was installed
 *     versions/1.2.3/   everything that runs
 *
 * This folder never changes, since its files may be signed, and users may have no right to write there. Updates have
 * the same layout in a folder of the user's cache. The launcher starts the newest version. Files of a running version
 * never change.
 */
export class Installation {
  #startsAfterExit = false;
  readonly #findLauncher: () => string;
  /** The number of a file of this version on its disk. The file stays open, so that no other can get that number. */
  readonly #manifest: number;

  constructor(
    launcher: string,
    /** The folder of the version that this process runs. */
    readonly applicationDir: string,
    readonly updates: UpdateSettings,
    /** Empty for a user without a home folder. */
    readonly updatesDir: string,
  ) {
    this.#findLauncher = followFile(launcher);
    this.#manifest = fstatSync(openSync(join(applicationDir, 'package.json'), 'r')).ino;
  }

  /** Starts the application: a script or an AppImage. The path changes when people move it. */
  get launcher() {
    return this.#findLauncher();
  }

  /** The version that this process runs. */
  get version() {
    return basename(this.applicationDir);
  }

  /**
   * Returns why a restart is needed: the version of a newer package that has replaced the files of the running one, or
   * the running version if its files were moved, deleted with the user's cache, or replaced by another build. Null while
   * all is well, and also when the whole application was removed, since nothing could start then.
   */
  replacement(): string | null {
    const manifest = statSync(join(this.applicationDir, 'package.json'), { throwIfNoEntry: false });
    if (manifest?.ino === this.#manifest || !existsSync(this.launcher)) return null;
    const current = join(dirname(this.launcher), 'current'); // an AppImage has none
    const installed = existsSync(current) ? readFileSync(current, 'utf8').trim() : '';
    return isNewer(installed, this.version) ? installed : this.version;
  }

  /** Starts the newest version when this process has ended. */
  startAfterExit(args: string[]) {
    if (this.#startsAfterExit) return; // the user may click twice
    this.#startsAfterExit = true;
    process.once('exit', () => {
      // An AppImage that was deleted, or moved to another disk, has still unpacked its launcher.
      const unpacked = join(this.updatesDir, basename(this.updatesDir));
      const program = existsSync(this.launcher) ? this.launcher : unpacked;
      spawn(program, args, { detached: true, stdio: 'inherit' }).unref();
    });
  }

  /** Returns the folder of an update. */
  updateDir(version: string) {
    return join(this.updatesDir, 'versions', version);
  }

  /** Creates the folder for updates and returns its path. */
  async openUpdatesDir() {
    const status = await lstat(this.updatesDir).catch(() => null);
    const isOpenToOthers = status?.isDirectory() && status.uid === process.getuid?.() && (status.mode & 0o022) !== 0;
    if (isOpenToOthers) await rm(this.updatesDir, { recursive: true }); // other accounts may have put files there
    makePrivateFolder(this.updatesDir);
    return this.updatesDir;
  }

  /** Whether an update is installed. Until then, it is only a download. */
  isInstalled(version: string) {
    return existsSync(this.#listOf(version));
  }

  /** Installs a downloaded update, so that the launcher can start it. The launcher checks that all its files exist. */
  async install({ version, files }: UpdateManifest) {
    const next = join(this.updatesDir, 'files.next');
    const file = await open(next, 'w');
    try {
      await file.writeFile(files.flatMap(({ path, size }) => (size > 0 ? path : [])).join('\n'));
      await file.sync(); // otherwise, the file could be empty after a power failure
    } finally {
      await file.close();
    }
    await rename(next, this.#listOf(version));
  }

  /** Makes an installed update a mere download again. */
  async uninstall({ version }: UpdateManifest) {
    await rm(this.#listOf(version));
  }

  /** Removes old versions, but none that another profile still runs: its path is in the list of processes. */
  async removeVersionsBefore(next: string) {
    const { stdout: running } = await promisify(execFile)('ps', ['-A', '-ww', '-o', 'args='], { maxBuffer: Infinity });
    for (const version of await readdir(dirname(this.updateDir(next))).catch(() => [])) {
      const isOld = isNewer(this.isInstalled(version) ? this.version : next, version);
      // An AppImage keeps its own version here. It would otherwise have to unpack that at each start.
      const runs = running.includes(`/${basename(this.updatesDir)}/versions/${version}/`);
      const isUsed = runs || version === process.env.VORN_IMAGE_VERSION;
      if (isOld && !isUsed) await rm(this.updateDir(version), { recursive: true, force: true });
    }
  }

  #listOf(version: string) {
    return join(this.updateDir(version), 'files');
  }
}

/** Follows a file: the result tells its path, also after people have moved it. Only Linux knows where it is then. */
function followFile(path: string): () => string {
  if (process.platform !== 'linux' || !existsSync(path)) return () => path;
  const link = `/proc/self/fd/${openSync(path, 'r')}`; // stays open until this process ends
  return () => {
    const place = readlinkSync(link);
    // A file that was deleted, or replaced by a newer package, has no place.
    return existsSync(place) && !/\/\.?Trash\b/.test(place) ? place : path;
  };
}

/** Returns null if the application was not started by its launcher, as in a checkout. */
export function findInstallation(applicationDir: string): Installation | null {
  const { VORN_LAUNCHER: launcher, VORN_UPDATES_DIR: updatesDir = '' } = process.env;
  if (!launcher || basename(dirname(applicationDir)) !== 'versions') return null;
  const { updates } = JSON.parse(readFileSync(join(applicationDir, 'package.json'), 'utf8'));
  return new Installation(launcher, applicationDir, updates, updatesDir);
}
