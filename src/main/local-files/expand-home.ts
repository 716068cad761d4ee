import { homedir } from 'node:os';
import { join } from 'node:path';

/** Replaces "~" at the beginning of a path with the home folder. "~anna" stays as it is. */
export function expandHome(path: string): string {
  if (path === '~') return homedir();
  return path.startsWith('~/') ? join(homedir(), path.slice(2)) : path;
}
