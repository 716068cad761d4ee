import { execFile } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { access, open, readdir, readFile, rename, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { isNewer } from './manifest';

/** What a version was packaged with; empty for one that gets no updates. */
interface UpdateSettings {
  /** Where the feeds lie. */
  url: string;
  /** Of the key that signs updates, in PEM. */
  publicKey: string;
}

/**
 * An application that lies in a folder:
 *
 *     vorn              starts the version that `current` names; a development build has its own name
 *     current
 *     versions/1.2.3/   everything that runs
 *
 * A new version is downloaded beside the others, and one rename makes it the current one: whatever happens on the way,
 * the folder starts either the old or the new one. Files of a running version never change.
 */
export class Installation {
  constructor(
    readonly dir: string,
    /** The one that this process runs. */
    readonly version: string,
    readonly updates: UpdateSettings,
    private readonly name: string,
  ) {}

  get launcher() {
    return join(this.dir, this.name);
  }

  versionDir(version: string) {
    return join(this.dir, 'versions', version);
  }

  /** What starts next; newer than the running version once an update is installed. */
  async currentVersion() {
    return (await readFile(join(this.dir, 'current'), 'utf8')).trim();
  }

  async startNext(version: string) {
    await access(this.versionDir(version)); // a new package may have replaced everything meanwhile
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

  /** Other users and profiles may still run one: its path is in their command lines. */
  async removeVersionsBefore(next: string) {
    const current = await this.currentVersion();
    const { stdout: running } = await promisify(execFile)('ps', ['-A', '-ww', '-o', 'args='], { maxBuffer: Infinity });
    for (const version of await readdir(join(this.dir, 'versions'))) {
      const dir = this.versionDir(version);
      const runs = version === this.version || running.includes(`${dir}/`);
      if (isNewer(next, version) && version !== current && !runs) await rm(dir, { recursive: true, force: true });
    }
  }
}

/** Null when the application was not made for a folder of its own, such as a checkout. */
export function findInstallation(applicationDir: string): Installation | null {
  const versions = dirname(applicationDir);
  if (basename(versions) !== 'versions' || !existsSync(join(versions, '../current'))) return null;
  const { name, updates } = JSON.parse(readFileSync(join(applicationDir, 'package.json'), 'utf8'));
  return new Installation(dirname(versions), basename(applicationDir), updates, name);
}
