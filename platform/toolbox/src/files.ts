import { type BigIntStats, constants, stat as examine, type Stats } from 'node:fs';
import { access, type FileHandle, lstat, mkdir, open, stat } from 'node:fs/promises';
import { dirname } from 'node:path';
import { OperationError } from './operation';
import { onDisk } from './paths';
import { isMissing, nullIfMissing } from './system-errors';

export type FileType = 'file' | 'directory' | 'other';

export function fileType(stats: BigIntStats): FileType {
  return stats.isFile() ? 'file' : stats.isDirectory() ? 'directory' : 'other';
}

/** Returns the time in nanoseconds since 1970; null for an earlier one. */
export function modifiedAt(stats: BigIntStats): number | null {
  return stats.mtimeNs < 0n ? null : Number(stats.mtimeNs);
}

/** Returns what exists at a path, without following links; null if there is nothing. */
export async function entryAt(path: string): Promise<Stats | null> {
  return lstat(onDisk(path)).catch(nullIfMissing);
}

/** Opens a regular file for reading. For anything else, returns what it is: opening a pipe could block for ever. */
export async function openFile(path: string): Promise<FileHandle | 'not_found' | 'not_a_file'> {
  try {
    if (!(await stat(onDisk(path))).isFile()) return 'not_a_file';
    // `O_NONBLOCK`, since /proc/kmsg claims to be a regular file but blocks like a pipe.
    return await open(onDisk(path), constants.O_RDONLY | constants.O_NONBLOCK);
  } catch (error) {
    if (isMissing(error)) return 'not_found';
    throw error;
  }
}

/**
 * Reads a file of git. Like git itself, it treats a file that is missing, can't be read or has no size as empty. Some
 * files in /proc have no size, but also no end.
 */
export async function readText(path: string): Promise<string> {
  const file = await openFile(path).catch(() => null);
  if (file === null || typeof file === 'string') return '';
  return file
    .stat()
    .then(({ size }) => (size > 0 ? file.readFile('utf8') : ''))
    .catch(() => '')
    .finally(() => file.close());
}

export async function exists(path: string): Promise<boolean> {
  return access(onDisk(path)).then(
    () => true,
    () => false,
  );
}

export async function isFolder(path: string): Promise<boolean> {
  return stat(onDisk(path)).then(
    (stats) => stats.isDirectory(),
    () => false,
  );
}

/** Creates a folder and its parents if necessary. The `recursive` option of `mkdir` never returns in /proc. */
export async function ensureFolder(path: string): Promise<void> {
  if (await isFolder(path)) return;
  const parent = dirname(path);
  if (parent !== path) await ensureFolder(parent);
  try {
    await mkdir(onDisk(path));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    if (!(await isFolder(path))) throw new OperationError('refused', `"${path}" is not a folder.`);
  }
}

/** How many files are examined at once. In between, cancellations and other requests are handled. */
const BATCH = 500;

/**
 * Describes each entry as soon as it is examined, since the results of thousands would fill the memory. `stats` is null
 * for a broken link, and for an entry that is gone by now.
 */
export async function examineAll<Entry extends { path: string }, Description>(
  entries: Entry[],
  describe: (entry: Entry, stats: BigIntStats | null) => Description,
  signal: AbortSignal,
): Promise<Description[]> {
  const descriptions: Description[] = [];
  while (descriptions.length < entries.length) {
    signal.throwIfAborted();
    const batch = entries.slice(descriptions.length, descriptions.length + BATCH);
    const examined = await new Promise<Description[]>((resolve) => {
      const answers: Description[] = [];
      let missing = batch.length;
      batch.forEach((entry, at) => {
        // a callback, since thousands of promises would take noticeable time
        examine(onDisk(entry.path), { bigint: true }, (error, stats) => {
          answers[at] = describe(entry, error ? null : stats);
          if (--missing === 0) resolve(answers);
        });
      });
    });
    descriptions.push(...examined);
  }
  return descriptions;
}
