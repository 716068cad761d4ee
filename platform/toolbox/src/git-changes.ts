import { createHash } from 'node:crypto';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { examineAll } from './files';
import { GitFailure, type GitOptions, type Repository, runGit } from './git';
import { type Field, list, optional, text, whole } from './input';
import { nameFromBytes, onDisk } from './paths';
import { splitRecords } from './split-records';

export type ChangeKind =
  'modified' | 'type_changed' | 'added' | 'deleted' | 'renamed' | 'copied' | 'unmerged' | 'untracked';

/** How one path changed. What nobody counted or kept is null; a patch can then still be asked for alone. */
export interface Patch {
  binary: boolean;
  additions: number | null;
  deletions: number | null;
  patch: string | null;
  patch_omitted: boolean;
}

export interface Change extends Patch {
  path: string;
  orig_path: string | null;
  kind: ChangeKind;
}

/** How many bytes of patches an answer may hold, all in all. */
export const patchBudget: Field<number> = (value, name) =>
  Math.min(optional(whole(0), 256 * 1024)(value, name), 4 * 1024 * 1024);

/** Paths from the top of the work tree; a command line has room for so many. */
export const pathList = list(text, 0, 512);

/** What a command needs at its end to keep to these paths. */
export function pathArguments(paths: string[] | null): string[] {
  if (paths === null) return [];
  return ['--', ...(paths.length > 0 ? paths : ['.git'])]; // git takes no path for all, and never tracks its own folder
}

/** A listing is cut here: nobody reads further, and a screen has to draw it. */
export const MOST_ENTRIES = 5000;

/** Git compares larger files no more, and takes them for binary. */
export const LARGEST_TEXT = 16 * 1024 * 1024;

/** So many files that git does not track are compared at once, in the order of the listing. */
const MOST_UNTRACKED = 1000;

/** Patches are read so far; the changes behind stay without counts. An entry that was renamed can have two. */
const MOST_PATCH_BYTES = 32 * 1024 * 1024;
const MOST_PATCHES = 2 * MOST_ENTRIES;

const KINDS = new Map<string, ChangeKind>([
  ['M', 'modified'],
  ['T', 'type_changed'],
  ['A', 'added'],
  ['D', 'deleted'],
  ['R', 'renamed'],
  ['C', 'copied'],
  ['U', 'unmerged'],
]);

/**
 * Says the same whatever the user has set, and runs no program that the repository names. Without "autoRefreshIndex" git
 * also lists files that were only touched; with it, it would lock and write the index.
 */
const PLAIN_DIFF = [
  ...['-c', 'core.quotePath=false', '-c', 'diff.suppressBlankEmpty=false', '-c', 'diff.autoRefreshIndex=false'],
  ...['-c', `core.bigFileThreshold=${LARGEST_TEXT}`],
  ...['diff', '--raw', '-z', '--no-color', '--no-ext-diff', '--no-textconv', '--no-relative', '-O/dev/null'],
  ...['--src-prefix=a/', '--dst-prefix=b/', '--full-index', '--submodule=short', '--ignore-submodules=dirty'],
  ...['--diff-algorithm=myers', '--indent-heuristic', '--inter-hunk-context=0', '-l1000'],
];

const UNCHANGED: Patch = { binary: false, additions: 0, deletions: 0, patch: null, patch_omitted: false };
const UNREAD: Patch = { binary: false, additions: null, deletions: null, patch: null, patch_omitted: true };

export interface DiffOptions extends GitOptions {
  signal: AbortSignal;
  /** The longest patch that is wanted, in bytes. */
  budget: number;
  /** Settings to put before git's command. */
  settings?: string[];
  /** Reads no contents, and so no patches. */
  listOnly?: boolean;
}

/** Reads what "git diff" says of these arguments: the list of all changes and, as far as it gets, their patches. */
export async function readChanges(
  root: string,
  args: string[],
  { budget, settings = [], listOnly = false, ...options }: DiffOptions,
): Promise<Change[]> {
  const changes: Change[] = [];
  let fields: string[] = [];
  const readListed = (record: Buffer) => {
    fields.push(nameFromBytes(record));
    const letter = fields[0]?.split(' ')[4]?.charAt(0) ?? '';
    const paired = letter === 'R' || letter === 'C';
    if (fields.length < (paired ? 3 : 2)) return;
    const [, first = '', path = first] = fields;
    changes.push({ path, orig_path: paired ? first : null, kind: KINDS.get(letter) ?? 'modified', ...UNREAD });
    fields = [];
  };

  const patches = readPatches(changes, budget);
  let listed = false;
  const records = splitRecords(0, (record) => {
    if (listed) patches.readLine(record);
    else if (record.length > 0) readListed(record);
    else {
      listed = true;
      return LINE_FEED;
    }
  });
  const take = (chunk: Buffer) => {
    records(chunk);
    return patches.wantsMore();
  };
  try {
    const patch = listOnly ? [] : [`--unified=${budget > 0 ? 3 : 0}`];
    await runGit(root, [...settings, ...PLAIN_DIFF, ...patch, ...args], take, options);
    if (!listOnly && patches.wantsMore()) patches.end();
  } catch (error) {
    // git gives up at the first file that it cannot read; the others are still worth showing
    if (!listed || !(error instanceof GitFailure)) throw error;
  }
  return changes;
}

/** Compares files that git does not track with nothing, through an index of their own: the repository's stays as it is. */
export async function readUntracked(
  { root, emptyTree }: Repository,
  paths: string[],
  options: DiffOptions,
): Promise<Change[]> {
  const isLarge = await examineAll(
    paths.slice(0, MOST_UNTRACKED).map((path) => ({ path: join(root, path) })),
    (_, stats) => stats !== null && stats.size > LARGEST_TEXT,
    options.signal,
  );
  const small = paths.filter((_, at) => isLarge[at] === false);
  const others = paths.flatMap((path, at): Change[] => {
    if (isLarge[at] === false) return [];
    // git would read all of a large file, if only to name it by its hash
    const patch = isLarge[at] ? { ...UNREAD, binary: true, patch_omitted: false } : UNREAD;
    return [{ path, orig_path: null, kind: 'added', ...patch }];
  });
  if (small.length === 0) return others;
  const folder = await mkdtemp(join(tmpdir(), 'vorn-index-'));
  try {
    const indexFile = join(folder, 'index');
    await writeFile(indexFile, makeIndex(small, emptyTree.length === 64 ? 'sha256' : 'sha1'));
    return [...others, ...(await readChanges(root, ['--no-renames', emptyTree], { ...options, indexFile }))];
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Git's index in its plainest form. Its entries match no state of their files, so that git looks at each. */
function makeIndex(paths: string[], hash: 'sha1' | 'sha256'): Buffer {
  const idLength = hash === 'sha1' ? 20 : 32;
  const names = paths.map((path) => Buffer.from(onDisk(path))).sort(Buffer.compare);
  const entries = names.map((name) => {
    const nameAt = 40 + idLength + 2;
    const entry = Buffer.alloc(Math.floor((nameAt + name.length + 8) / 8) * 8);
    entry.writeUInt32BE(0o100644, 24);
    entry.fill(1, 40, 40 + idLength);
    entry.writeUInt16BE(Math.min(name.length, 0xfff), 40 + idLength);
    name.copy(entry, nameAt);
    return entry;
  });
  const header = Buffer.from('DIRC\0\0\0\x02\0\0\0\0');
  header.writeUInt32BE(entries.length, 8);
  const content = Buffer.concat([header, ...entries]);
  return Buffer.concat([content, createHash(hash).update(content).digest()]);
}

const LINE_FEED = 10;
const LINE_END = Buffer.of(LINE_FEED);
const [MINUS, PLUS, AT, BINARY, DIFF] = Buffer.from('-+@Bd');

/** Takes the patches of all changes, line by line and in the same order, and notes what they say. */
function readPatches(changes: Change[], budget: number) {
  const owners = inOrderOfPatches(changes);
  let owner: Change | undefined;
  let patches = 0;
  let read = 0;
  let lines: Buffer[] = [];
  let size = 0;
  let additions = 0;
  let deletions = 0;
  let binary = false;
  let inHunks = false;

  const finish = () => {
    if (!owner) return;
    owner.binary = binary;
    owner.additions = binary ? null : additions;
    owner.deletions = binary ? null : deletions;
    owner.patch_omitted = !binary && size > budget;
    if (!binary && size <= budget) owner.patch = Buffer.concat(lines).toString();
  };
  /** Goes on to the change that a patch begins with this line for, or to the end. What has no patch did not change. */
  const findOwner = (header?: string) => {
    let next = owners.next().value;
    while (next && patchHeader(next) !== header) {
      Object.assign(next, UNCHANGED);
      next = owners.next().value;
    }
    return next;
  };
  const readLine = (line: Buffer) => {
    const mark = line[0];
    if (mark === DIFF && line.toString('latin1', 0, 11) === 'diff --git ') {
      const next = findOwner(nameFromBytes(line));
      if (next !== owner) {
        finish();
        owner = next;
        lines = [];
        size = additions = deletions = 0;
        binary = false;
      }
      patches++;
      inHunks = false;
    } else if (mark === AT) inHunks = true;
    else if (!inHunks) binary ||= mark === BINARY;
    else if (mark === PLUS) additions++;
    else if (mark === MINUS) deletions++;

    read += line.length + 1;
    size += line.length + 1;
    if (size <= budget) lines.push(line, LINE_END);
    else lines = [];
  };
  const end = () => {
    finish();
    findOwner();
  };
  return { readLine, end, wantsMore: () => read <= MOST_PATCH_BYTES && patches <= MOST_PATCHES };
}

/** Where a file became a link there are two patches: the file goes, and the link comes. */
function* inOrderOfPatches(changes: Change[]): Generator<Change, undefined> {
  for (const change of changes) {
    yield change;
    if (change.kind === 'type_changed') yield change;
  }
}

function patchHeader({ path, orig_path }: Change): string {
  return `diff --git ${quote(`a/${orig_path ?? path}`)} ${quote(`b/${path}`)}`;
}

/** What git escapes: control characters, the quotation mark and the backslash. */
const QUOTED = /[^ !#-[\]-~\u0080-\uffff]/g;

/** A name as git writes it into a patch. */
function quote(name: string): string {
  const quoted = name.replace(QUOTED, (character) => {
    const code = character.charCodeAt(0);
    return `\\${'abtnvfr'[code - 7] ?? (code > 31 && code < 127 ? character : code.toString(8).padStart(3, '0'))}`;
  });
  return quoted === name ? name : `"${quoted}"`;
}

/** Leaves patches to the first entries that they fit for, within so many bytes in all. */
export function fitPatches<Entry extends Patch>(entries: Entry[], budget: number): Entry[] {
  let left = budget;
  return entries.map((entry) => {
    const size = Buffer.byteLength(entry.patch ?? '');
    if (size > left) return { ...entry, patch: null, patch_omitted: true };
    left -= size;
    return entry;
  });
}
