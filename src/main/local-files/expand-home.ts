import { homedir } from 'node:os';
import { join } from 'node:path';

/** "~" and what lies below it; other users' homes stay as they are written. */
export function expandHome(path: string): string {
  if (path === '~') return homedir();
  return path.startsWith('~/') ? join(homedir(), path.slice(2)) : path;
}
