import { execFile, spawn } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { lstat, open, readdir, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { makePrivateFolder } from '../single-instance';
import { isNewer, type UpdateManifest } from './manifest';

/** What a version was packaged with; empty for one that gets no updates. */
interface UpdateSettings {
  /** Where the feeds lie. */
  url: string;
  /** Of the key that signs updates, in PEM. */
  publicKey: string;
}

/**
 * An application that was installed, in whatever form:
 *
 *     vorn              `launcher.sh`; a development build has its own name
 *     current           the version that was installed
 *     versions/1.2.3/   everything that runs
 *
 * This folder never changes: its user may not write there, or its files are signed. Updates lie in the same way in a
 * folder of the user's cache, and the launcher starts the newest version. Files of a running version never change.
 */
export class Installation {
  #startsAfterExit = false;

  constructor(
    /** Starts the application: a script or an AppImage. */
    readonly launcher: string,
    /** Of the version that this process runs. */
    readonly applicationDir: string,
    readonly updates: UpdateSettings,
    /** Empty for somebody without a home. */
    readonly updatesDir: string,
  ) {}

  /** The one that this process runs. */
  get version() {
    return basename(this.applicationDir);
  }

  /** A newer package has replaced the running version, or its user has cleaned the cache that it lies in. */
  isGone() {
    return !existsSync(join(this.applicationDir, 'package.json'));
  }

  /** Starts the application again, in whatever version is the newest then, once this process has ended. */
  startAfterExit(args: string[]) {
    if (this.#startsAfterExit) return; // people click twice
    this.#startsAfterExit = true;
    process.once('exit', () => void spawn(this.launcher, args, { detached: true, stdio: 'inherit' }).unref());
  }

  /** Where an update lies. */
  updateDir(version: string) {
    return join(this.updatesDir, 'versions', version);
  }

  /** Makes the folder of the updates, and returns it. */
  async openUpdatesDir() {
    const status = await lstat(this.updatesDir).catch(() => null);
    const isOpenToOthers = status?.isDirectory() && status.uid === process.getuid?.() && (status.mode & 0o022) !== 0;
    if (isOpenToOthers) await rm(this.updatesDir, { recursive: true }); // who knows what they have put there
    makePrivateFolder(this.updatesDir);
    return this.updatesDir;
  }

  /** Whether an update may start; before that it is but a download. */
  isInstalled(version: string) {
    return existsSync(this.#listOf(version));
  }

  /** Lets a downloaded update start, as long as all its files are there. */
  async install({ version, files }: UpdateManifest) {
    const next = join(this.updatesDir, 'files.next');
    const file = await open(next, 'w');
    try {
      await file.writeFile(files.flatMap(({ path, size }) => (size > 0 ? path : [])).join('\n'));
      await file.sync(); // else a power failure may leave the renamed file empty
    } finally {
      await file.close();
    }
    await rename(next, this.#listOf(version));
  }

  /** Other profiles may still run one: its path is in their command lines. */
  async removeVersionsBefore(next: string) {
    const { stdout: running } = await promisify(execFile)('ps', ['-A', '-ww', '-o', 'args='], { maxBuffer: Infinity });
    for (const version of await readdir(dirname(this.updateDir(next))).catch(() => [])) {
      const isOld = isNewer(this.isInstalled(version) ? this.version : next, version);
      // An AppImage would unpack its version again at each start.
      const runs = running.includes(`/${basename(this.updatesDir)}/versions/${version}/`);
      const isUsed = runs || version === process.env.VORN_IMAGE_VERSION;
      if (isOld && !isUsed) await rm(this.updateDir(version), { recursive: true, force: true });
    }
  }

  #listOf(version: string) {
    return join(this.updateDir(version), 'files');
  }
}

/** Null when the application was not started by its launcher, such as one in a checkout. */
export function findInstallation(applicationDir: string): Installation | null {
  const { VORN_LAUNCHER: launcher, VORN_UPDATES_DIR: updatesDir = '' } = process.env;
  if (!launcher || basename(dirname(applicationDir)) !== 'versions') return null;
  const { updates } = JSON.parse(readFileSync(join(applicationDir, 'package.json'), 'utf8'));
  return new Installation(launcher, applicationDir, updates, updatesDir);
}
