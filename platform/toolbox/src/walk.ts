import type { Dirent } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { type IgnoreRules, ignoreRulesAbove, ignoreRulesIn, isIgnored } from './ignore-files';
import { nameFromBytes, onDisk, pathBelow } from './paths';

export interface FoundEntry {
  path: string;
  name: string;
  isSymlink: boolean;
}

export interface WalkOptions {
  recursive: boolean;
  includeHidden: boolean;
  respectIgnoreFiles: boolean;
  /** Only what comes after this path, which need not exist any more. */
  after: string | null;
  signal: AbortSignal;
}

interface Level {
  folder: string;
  entries: Dirent[];
  next: number;
  rules: IgnoreRules | null;
  /** The names that lead from here to where the walk goes on. */
  trail: string[];
}

/**
 * Goes through a folder by name, each subfolder before what lies in it, so that a path alone marks the place to go on
 * from. Links are found but not followed, which also ends every circle of links. Fails only if `root` cannot be read.
 */
export async function* walk(root: string, options: WalkOptions): AsyncGenerator<FoundEntry> {
  const { recursive, includeHidden, respectIgnoreFiles, after, signal } = options;
  const open = async (folder: string, above: IgnoreRules | null, trail: string[]): Promise<Level> => {
    signal.throwIfAborted();
    const entries = await readFolder(folder);
    const dotted = respectIgnoreFiles ? entries.filter((entry) => entry.name.startsWith('.')) : [];
    const names = dotted.map((entry) => entry.name);
    return { folder, entries, next: 0, rules: await ignoreRulesIn(folder, names, above), trail };
  };

  const trail = after === null ? [] : pathBelow(root, after).split('/').filter(Boolean);
  const levels = [await open(root, respectIgnoreFiles ? await ignoreRulesAbove(root) : null, trail)];
  for (let level = levels.at(-1); level; level = levels.at(-1)) {
    const entry = level.entries[level.next++];
    if (!entry) {
      levels.pop();
      continue;
    }
    const [resume, ...rest] = level.trail;
    if (resume !== undefined && entry.name < resume) continue;
    if (entry.name.startsWith('.') && !includeHidden) continue;
    const path = join(level.folder, entry.name);
    if (isIgnored(path, entry.isDirectory(), level.rules)) continue;
    if (entry.name !== resume) yield { path, name: entry.name, isSymlink: entry.isSymbolicLink() };
    if (!recursive || !entry.isDirectory()) continue;
    const inner = await open(path, level.rules, entry.name === resume ? rest : []).catch((error) => {
      if (signal.aborted) throw error;
      return null; // found, but closed to this user or gone by now
    });
    if (inner) levels.push(inner);
  }
}

async function readFolder(path: string): Promise<Dirent[]> {
  let entries = await readdir(onDisk(path), { withFileTypes: true });
  if (entries.some((entry) => entry.name.includes('\ufffd'))) {
    const raw = await readdir(onDisk(path), { withFileTypes: true, encoding: 'buffer' });
    entries = raw.map((entry) => Object.assign(entry as unknown as Dirent, { name: nameFromBytes(entry.name) }));
  }
  return entries.sort((a, b) => (a.name < b.name ? -1 : 1));
}
