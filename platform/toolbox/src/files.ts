import { type BigIntStats, constants } from 'node:fs';
import { type FileHandle, open, stat } from 'node:fs/promises';
import { isMissing, onDisk } from './paths';

export type FileType = 'file' | 'directory' | 'other';

export function fileType(stats: BigIntStats): FileType {
  return stats.isFile() ? 'file' : stats.isDirectory() ? 'directory' : 'other';
}

/** Nanoseconds since 1970; null for the odd file from before. */
export function modifiedAt(stats: BigIntStats): number | null {
  return stats.mtimeNs < 0n ? null : Number(stats.mtimeNs);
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
