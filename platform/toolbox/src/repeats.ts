import { lstatSync } from 'node:fs';
import { onDisk } from './paths';
import { readToken } from './read-token';

// A browser sends a request again when its connection breaks, and the page hears the second answer alone. When the change
// was made by then, that is no reason to refuse it: it was done, as long as nothing else has touched what it left.

/** Later, the same request comes from somebody who wants it anew. */
const KEPT_MS = 60_000;
const made = new Set<string>();

/** `change` says what was done, and last the path that something has now. */
export function noteMade(...change: string[]): void {
  const result = resultOf(change);
  if (!result) return;
  made.add(result);
  setTimeout(() => made.delete(result), KEPT_MS).unref();
}

export function wasMade(...change: string[]): boolean {
  const result = resultOf(change);
  return result !== null && made.has(result);
}

/** The change, and the state that its path is in. */
function resultOf(change: string[]): string | null {
  const stats = lstatSync(onDisk(change.at(-1) ?? ''), { bigint: true, throwIfNoEntry: false });
  return stats ? JSON.stringify([...change, readToken(stats)]) : null;
}
