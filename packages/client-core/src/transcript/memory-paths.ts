import { basename } from '@vorn/gateway-api/paths';

/** The agent's notes look like files to its file tools. */
export const MEMORY_VFS_PREFIX = 'memory://';

export function isMemoryVfsPath(path: unknown): path is string {
  return typeof path === 'string' && path.startsWith(MEMORY_VFS_PREFIX);
}

/** The path of a note among the notes. */
export function memoryVfsRelpath(path: string): string {
  return path.slice(MEMORY_VFS_PREFIX.length).replace(/^\/+|\/+$/g, '');
}

export function memoryNoteTitle(path: string): string {
  return basename(path).replace(/\.md$/, '');
}
