import { lstatSync } from 'node:fs';
import { onDisk } from './paths';
import { readToken } from './read-token';

// When a connection breaks, the browser repeats its request, and the page only gets the second answer. If the first
// request has already made the change, the second must not fail because of that. So changes are remembered, as long as
// nothing else modifies their result.

/** After this time, an equal request is a new one. */
const KEPT_MS = 60_000;
const made = new Set<string>();

/** Remembers a change. The last argument is the path that has changed. */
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

/** Returns the change with the present state of its path. */
function resultOf(change: string[]): string | null {
  const stats = lstatSync(onDisk(change.at(-1) ?? ''), { bigint: true, throwIfNoEntry: false });
  return stats ? JSON.stringify([...change, readToken(stats)]) : null;
}
