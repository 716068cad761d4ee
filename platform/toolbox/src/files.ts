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

/** Nanoseconds since 1970; null for the odd file from before. */
export function modifiedAt(stats: BigIntStats): number | null {
  return stats.mtimeNs < 0n ? null : Number(stats.mtimeNs);
}

/** What has this path, a link itself included; null when nothing has. */
export async function entryAt(path: string): Promise<Stats | null> {
  return lstat(onDisk(path)).catch(nullIfMissing);
}

/** Opens a regular file to read, or says what is there instead: a pipe could keep us waiting for ever. */
export async function openFile(path: string): Promise<FileHandle | 'not_found' | 'not_a_file'> {
  try {
    if (!(await stat(onDisk(path))).isFile()) return 'not_a_file';
    // the kernel's log looks like a file and waits like a pipe
    return await open(onDisk(path), constants.O_RDONLY | constants.O_NONBLOCK);
  } catch (error) {
    if (isMissing(error)) return 'not_found';
    throw error;
  }
}

/** For files that git keeps or reads: one that is missing or cannot be read counts as empty, as in git. */
export async function readText(path: string): Promise<string> {
  const file = await openFile(path).catch(() => null);
  if (file === null || typeof file === 'string') return '';
  return file
    .readFile('utf8')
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

/** Makes a folder, and those that it lies in, where there is none yet. In /proc, the `recursive` of `mkdir` never ends. */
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

/** So many are examined at once; in between, a cancellation and other requests get their turn. */
const BATCH = 500;

/**
 * Examines and describes each entry at once, as thousands of examinations would fill the memory. They are null for a
 * link that leads nowhere and for what is gone by now.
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
        // without a promise for each, which counts when there are thousands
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
