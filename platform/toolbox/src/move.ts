import { linkSync, lstatSync, renameSync, unlinkSync } from 'node:fs';
import { lstat, open, rename, unlink } from 'node:fs/promises';
import { onDisk } from './paths';

/** Errors for disks without hard links, and for systems that don't allow them for files of others. */
const NO_SECOND_NAME = new Set(['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS', 'EMLINK']);

/**
 * Moves a file or folder on the same disk. Returns false if the new name is taken, and changes nothing then. A plain
 * rename would replace an existing file, even if a check just before had found none.
 */
export async function moveToFreeName(from: string, to: string): Promise<boolean> {
  const stats = await lstat(onDisk(from));
  try {
    if (stats.isDirectory()) return moveFolder(from, to);
    if (stats.isFile() && moveByLink(from, to)) return true;
    await moveOverPlaceholder(from, to);
    return true;
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EEXIST' || code === 'ENOTEMPTY') return false;
    throw error;
  }
}

/**
 * Moves a file by a hard link. The system refuses a name that is taken, and the file always has at least one name. Both
 * steps are synchronous: content that was saved under the old name in between would be lost.
 */
function moveByLink(from: string, to: string): boolean {
  try {
    linkSync(onDisk(from), onDisk(to));
  } catch (error) {
    if (NO_SECOND_NAME.has((error as NodeJS.ErrnoException).code ?? '')) return false;
    throw error;
  }
  try {
    unlinkSync(onDisk(from));
  } catch (error) {
    unlinkSync(onDisk(to));
    throw error;
  }
  return true;
}

/**
 * Moves a folder. No system replaces a file by it, nor a folder that holds anything. Both steps are synchronous, so only
 * another program could put an empty folder there in between.
 */
function moveFolder(from: string, to: string): boolean {
  if (lstatSync(onDisk(to), { throwIfNoEntry: false })) return false;
  renameSync(onDisk(from), onDisk(to));
  return true;
}

/** Creates an empty file under the new name, which fails if the name is taken, and then replaces it. */
async function moveOverPlaceholder(from: string, to: string): Promise<void> {
  await (await open(onDisk(to), 'wx')).close();
  try {
    await rename(onDisk(from), onDisk(to));
  } catch (error) {
    await unlink(onDisk(to));
    throw error;
  }
}
