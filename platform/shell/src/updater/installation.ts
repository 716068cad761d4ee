import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { open, readFile, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';

/**
 * An application that lies in a folder:
 *
 *     vorn              starts the version that `current` names
 *     current
 *     versions/1.2.3/   everything that runs
 *     running/PID       names the version that this process runs
 *     update/           the next version, while it is downloaded
 *
 * A new version is put beside the others, and one rename makes it the current one: whatever happens on the way, the
 * folder starts either the old or the new one. Files of a running version never change.
 */
export class Installation {
  constructor(
    readonly dir: string,
    /** The one that this process runs. */
    readonly version: string,
  ) {}

  get launcher() {
    return join(this.dir, 'vorn');
  }

  get versionDir() {
    return join(this.dir, 'versions', this.version);
  }

  /** What starts next; newer than the running version once an update is installed. */
  async currentVersion() {
    return (await readFile(join(this.dir, 'current'), 'utf8')).trim();
  }

  /** Takes the files of the new version out of their folder. */
  async install(version: string, filesDir: string) {
    const versionDir = join(this.dir, 'versions', version);
    await rm(versionDir, { recursive: true, force: true }); // left by an installation that was cut off
    await rename(filesDir, versionDir);
    const next = join(this.dir, 'current.next');
    const file = await open(next, 'w');
    try {
      await file.writeFile(`${version}\n`);
      await file.sync(); // else a power failure may leave the renamed file empty
    } finally {
      await file.close();
    }
    await rename(next, join(this.dir, 'current'));
  }

  /** Keeps this process's version in place for as long as it runs. */
  markRunning() {
    const mark = join(this.dir, 'running', String(process.pid));
    mkdirSync(dirname(mark), { recursive: true });
    writeFileSync(mark, this.version);
    process.once('exit', () => rmSync(mark, { force: true }));
  }

  /** Removes the versions that neither run nor start next. */
  async removeOldVersions() {
    const needed = new Set([await this.currentVersion(), ...this.#runningVersions()]);
    for (const version of readdirSync(join(this.dir, 'versions'))) {
      if (!needed.has(version)) await rm(join(this.dir, 'versions', version), { recursive: true, force: true });
    }
  }

  #runningVersions() {
    const marks = join(this.dir, 'running');
    return readdirSync(marks).flatMap((pid) => {
      if (isRunning(Number(pid))) return readFileSync(join(marks, pid), 'utf8');
      rmSync(join(marks, pid), { force: true });
      return [];
    });
  }
}

/** Null when the application was not made for a folder of its own, such as a checkout. */
export function findInstallation(applicationDir: string): Installation | null {
  const versions = dirname(applicationDir);
  if (basename(versions) !== 'versions' || !existsSync(join(versions, '../current'))) return null;
  return new Installation(dirname(versions), basename(applicationDir));
}

function isRunning(pid: number) {
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'; // another user's
  }
}
