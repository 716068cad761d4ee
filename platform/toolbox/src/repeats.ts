import { lstatSync } from 'node:fs';
import { onDisk } from './paths';
import { readToken } from './read-token';

// A browser sends a request again when its connection breaks, and the page hears the second answer alone. When the change
// was made by then, that is no reason to refuse it: it was done, as long as nothing else has touched what it left.

const MOST_KEPT = 100;
/** What each of the latest changes left at its path. */
const made = new Map<string, string>();

/** `path` is what the change has put there. */
export function noteMade(change: string[], path: string): void {
  const key = JSON.stringify(change);
  made.delete(key);
  made.set(key, stateOf(path) ?? '');
  const [oldest = ''] = made.keys();
  if (made.size > MOST_KEPT) made.delete(oldest);
}

export function wasMade(change: string[], path: string): boolean {
  const state = stateOf(path);
  return state !== null && made.get(JSON.stringify(change)) === state;
}

function stateOf(path: string): string | null {
  const stats = lstatSync(onDisk(path), { bigint: true, throwIfNoEntry: false });
  return stats ? readToken(stats) : null;
}
