import type { Dirent } from 'node:fs';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type IgnoreRules, ignoreRulesAbove, ignoreRulesIn, isIgnored, RULE_SOURCES } from './ignore-files';
import { pathBelow } from './paths';
import { readFolder } from './read-folder';

export interface FoundEntry {
  path: string;
  name: string;
  isSymlink: boolean;
}

interface WalkOptions {
  recursive: boolean;
  includeHidden: boolean;
  respectIgnoreFiles: boolean;
  /** Names of entries that are skipped, with everything in them. */
  prune?: ReadonlySet<string>;
  /** Only entries after this path are returned. It needn't exist any more. */
  after?: string | null;
  signal: AbortSignal;
}

interface Level {
  folder: string;
  entries: Dirent[];
  next: number;
  rules: IgnoreRules | null;
  /** The names that lead from this folder to the place where the walk continues. */
  trail: string[];
}

/** How many entries are handled at a time. In between, cancellations and other requests are handled. */
const ENTRIES_PER_TURN = 2000;

/**
 * Walks through a folder in the order of names, and returns each subfolder before its content. A path alone therefore
 * says where to continue. Links are returned but not followed, so circles of links do no harm. Throws only if `root`
 * can't be read.
 */
export async function* walk(root: string, options: WalkOptions): AsyncGenerator<FoundEntry> {
  const { recursive, includeHidden, respectIgnoreFiles, prune, after = null, signal } = options;
  const open = async (folder: string, above: IgnoreRules | null, trail: string[]): Promise<Level> => {
    const entries = await readFolder(folder);
    const hidden = entries.filter(({ name }) => name.startsWith('.')); // usually few, even in a large folder
    const sources = RULE_SOURCES.filter((source) => hidden.some(({ name }) => name === source));
    const rules = respectIgnoreFiles ? await ignoreRulesIn(folder, sources, above) : null;
    const [resume] = trail;
    const next = resume === undefined ? 0 : entries.findIndex(({ name }) => name >= resume);
    return { folder, entries, next: next < 0 ? entries.length : next, rules, trail };
  };

  const trail = after === null ? [] : pathBelow(root, after).split('/').filter(Boolean);
  const levels = [await open(root, respectIgnoreFiles ? await ignoreRulesAbove(root) : null, trail)];
  for (let level = levels.at(-1), count = 1; level; level = levels.at(-1), count++) {
    if (count % ENTRIES_PER_TURN === 0) await nextTurn(undefined, { signal });
    const entry = level.entries[level.next++];
    if (!entry) {
      levels.pop();
      continue;
    }
    const [resume, ...rest] = level.trail;
    if ((entry.name.startsWith('.') && !includeHidden) || prune?.has(entry.name)) continue;
    const path = join(level.folder, entry.name);
    if (isIgnored(path, entry.isDirectory(), level.rules)) continue;
    if (entry.name !== resume) yield { path, name: entry.name, isSymlink: entry.isSymbolicLink() };
    if (!recursive || !entry.isDirectory()) continue;
    // null if this user may not read the folder, or if it is gone by now
    const inner = await open(path, level.rules, entry.name === resume ? rest : []).catch(() => null);
    if (inner) levels.push(inner);
  }
}
