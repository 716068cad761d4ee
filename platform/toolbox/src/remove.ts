import { lstat, rmdir, unlink } from 'node:fs/promises';
import { join } from 'node:path';
import { isMissing, onDisk } from './paths';
import { readFolder } from './read-folder';

const BATCH = 100;

/** Removes a file, a link (never what it leads to), or a folder with all that lies in it. */
export async function remove(path: string, signal: AbortSignal): Promise<void> {
  if ((await lstat(onDisk(path))).isDirectory()) await removeFolder(path, signal);
  else await unlink(onDisk(path));
}

async function removeFolder(path: string, signal: AbortSignal): Promise<void> {
  for (let cut = true; cut; ) {
    const part = await readFolder(path, () => true, signal);
    for (let at = 0; at < part.entries.length; at += BATCH) {
      signal.throwIfAborted();
      const files = part.entries.slice(at, at + BATCH).filter((entry) => !entry.isDirectory());
      await Promise.all(files.map(({ name }) => gone(unlink(onDisk(join(path, name))))));
    }
    for (const { name } of part.entries.filter((entry) => entry.isDirectory())) {
      await gone(remove(join(path, name), signal)); // which looks again: it may be a link by now
    }
    cut = part.cut;
  }
  await rmdir(onDisk(path));
}

/** Another program may be removing the same. */
async function gone(removal: Promise<void>): Promise<void> {
  await removal.catch((error) => {
    if (!isMissing(error)) throw error;
  });
}
