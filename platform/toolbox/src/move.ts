import { existsSync, linkSync, unlinkSync } from 'node:fs';
import { lstat, mkdir, open, rename, rmdir, unlink } from 'node:fs/promises';
import { onDisk } from './paths';

/** What a disk answers that knows no second name for a file, or a system that lets others' files have none. */
const NO_SECOND_NAME = new Set(['EPERM', 'ENOTSUP', 'EOPNOTSUPP', 'ENOSYS', 'EMLINK']);

/**
 * Moves a file or folder within one disk, and only to a name that is free: false when something has it, which then
 * stays as it is. A plain rename would replace a file without a word, however short before it one looks.
 */
export async function moveToFreeName(from: string, to: string): Promise<boolean> {
  const stats = await lstat(onDisk(from));
  try {
    if (stats.isFile() && moveByLink(from, to)) return true;
    await moveOverPlaceholder(from, to, stats.isDirectory());
    return true;
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException;
    if (code === 'EEXIST' || code === 'ENOTEMPTY') return false;
    throw error;
  }
}

/**
 * A second name is refused where there is one already, and the file itself is never gone. Nothing comes between the two
 * steps: the first name would take along whatever is saved under it by then.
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

/** Takes the name with something empty, which fails where there is anything, and replaces just that. */
async function moveOverPlaceholder(from: string, to: string, isFolder: boolean): Promise<void> {
  if (isFolder && process.platform === 'win32') {
    if (existsSync(to)) throw Object.assign(new Error('The name is taken.'), { code: 'EEXIST' });
    return rename(from, to); // which replaces no folder there
  }
  if (isFolder) await mkdir(onDisk(to));
  else await (await open(onDisk(to), 'wx')).close();
  try {
    await rename(onDisk(from), onDisk(to));
  } catch (error) {
    await (isFolder ? rmdir(onDisk(to)) : unlink(onDisk(to)));
    throw error;
  }
}
