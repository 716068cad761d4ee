import { basename } from '@vorn/gateway-api/paths';
import { trimEnds } from '@vorn/gateway-api/trim';

/** The agent's file tools reach its notes as files whose paths begin with this. */
export const MEMORY_VFS_PREFIX = 'memory://';

export function isMemoryVfsPath(path: unknown): path is string {
  return typeof path === 'string' && path.startsWith(MEMORY_VFS_PREFIX);
}

/** The note's path without the prefix. */
export function memoryVfsRelpath(path: string): string {
  return trimEnds(path.slice(MEMORY_VFS_PREFIX.length), '/');
}

export function memoryNoteTitle(path: string): string {
  return basename(path).replace(/\.md$/, '');
}
