import { constants } from 'node:fs';
import { access, mkdtemp, rm, stat } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { GitFailure, type GitOptions, type Repository, readGit, runGit } from './git';
import { type Field, list, optional, text, whole } from './input';
import { nameFromBytes, onDisk } from './paths';
import { isForbidden } from './system-errors';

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

/** So much is read of what git says; the changes behind stay without counts. */
const MOST_BYTES = 32 * 1024 * 1024;

/** By git's letters. */
export const CHANGE_KINDS = new Map<string | undefined, ChangeKind>([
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
];

const UNREAD: Patch = { binary: false, additions: null, deletions: null, patch: null, patch_omitted: true };

interface DiffOptions extends GitOptions {
  signal: AbortSignal;
  /** The longest patch that is wanted, in bytes. */
  budget: number;
  /** Settings to put before git's command. */
  settings?: string[];
  /** Reads no contents, and so no patches. */
  listOnly?: boolean;
}

/** A change in git's list: its letter, the source of a rename or copy, and the path. */
const LISTED = /:[^\0]+ (\w)\d*\0(?:(?<= [RC]\d+\0)([^\0]+)\0)?([^\0]+)\0/g;

/**
 * Reads what "git diff" says of these arguments: the list of all changes and, as far as it gets, their patches. These have
 * one character a byte until `fitPatches` has chosen among them.
 */
export async function readChanges(
  root: string,
  args: string[],
  { budget, settings = [], listOnly = false, ...options }: DiffOptions,
): Promise<Change[]> {
  const chunks: Buffer[] = [];
  let size = 0;
  const take = (chunk: Buffer) => {
    chunks.push(chunk);
    size += chunk.length;
    return size <= MOST_BYTES;
  };
  const format = listOnly ? [] : [`--unified=${budget > 0 ? 3 : 0}`];
  const command = [...settings, ...PLAIN_DIFF, ...format, ...args];
  const failure = await runGit(root, command, take, options).catch((error) => error);

  const output = Buffer.concat(chunks).toString('latin1');
  const listEnd = output.indexOf('\0\0') + 1;
  // git gives up at the first file that it cannot read; what it said before is still worth showing
  if (failure && !(failure instanceof GitFailure && listEnd > 0)) throw failure;

  const [, ...sections] = `\n${output.slice(listEnd + 1, -1)}`.split(SECTION);
  if (size > MOST_BYTES) sections.pop(); // it was cut
  const patches = new Map<string, Patch[]>();
  for (const section of sections) {
    const names = section.slice(0, section.indexOf('\n'));
    // where a file became a link there are two: the file goes, and the link comes
    patches.set(names, [...(patches.get(names) ?? []), parsePatch(section, budget)]);
  }
  const isWhole = !failure && !listOnly && size <= MOST_BYTES;
  const unread = isWhole ? [] : [UNREAD]; // what has no patch did not change
  const listed = listEnd > 0 ? output.slice(0, listEnd) : output;
  return [...listed.matchAll(LISTED)].map(([, letter, source, path = '']) => ({
    path: decode(path),
    orig_path: source === undefined ? null : decode(source),
    kind: CHANGE_KINDS.get(letter) ?? 'modified',
    ...joinPatches(patches.get(`${quote(`a/${source ?? path}`)} ${quote(`b/${path}`)}`) ?? unread),
  }));
}

const decode = (name: string) => nameFromBytes(Buffer.from(name, 'latin1'));

/** What begins the patch of a file, and no line within one. */
const SECTION = '\ndiff --git ';

function parsePatch(section: string, budget: number): Patch {
  const [header = '', ...hunks] = section.split('\n@@ ');
  const binary = hunks.length === 0 && header.includes('\nBinary files ');
  const count = (mark: string) => hunks.reduce((total, hunk) => total + hunk.split(`\n${mark}`).length - 1, 0);
  const patch = `${SECTION.slice(1)}${section}\n`;
  const isShown = !binary && patch.length <= budget;
  return {
    binary,
    additions: binary ? null : count('+'),
    deletions: binary ? null : count('-'),
    patch: isShown ? patch : null,
    patch_omitted: !binary && !isShown,
  };
}

/** What happened to one file can take several patches, such as when it went and another came in its place. */
export function joinPatches(patches: Patch[]): Patch {
  const binary = patches.some((patch) => patch.binary);
  const patch_omitted = !binary && patches.some((patch) => patch.patch_omitted);
  const sum = (side: 'additions' | 'deletions') =>
    patches.reduce<number | null>(
      (total, { [side]: lines }) => (total === null || lines === null ? null : total + lines),
      0,
    );
  return {
    binary,
    patch_omitted,
    additions: sum('additions'),
    deletions: sum('deletions'),
    patch: binary || patch_omitted ? null : patches.map(({ patch }) => patch ?? '').join('') || null,
  };
}

/** What git escapes: control characters, the quotation mark and the backslash. */
const QUOTED = /[^ !#-[\]-~\x80-\xff]/g;

/** A name as git writes it into a patch. */
function quote(name: string): string {
  const quoted = name.replace(QUOTED, (character) => {
    const code = character.charCodeAt(0);
    return `\\${'abtnvfr'[code - 7] ?? (code > 31 && code < 127 ? character : code.toString(8).padStart(3, '0'))}`;
  });
  return quoted === name ? name : `"${quoted}"`;
}

/** Compares files that git does not track with nothing, through an index of their own: the repository's stays as it is. */
export async function readUntracked(
  { root, emptyTree }: Repository,
  paths: string[],
  options: DiffOptions,
): Promise<Change[]> {
  const first = paths.slice(0, MOST_UNTRACKED);
  const isFit = await Promise.all(first.map((path) => isFitToCompare(join(root, path))));
  const compared = paths.filter((_, at) => isFit[at]);
  const others = paths.filter((_, at) => !isFit[at]);
  const changes = others.map((path): Change => ({ path, orig_path: null, kind: 'added', ...UNREAD }));
  if (compared.length === 0) return changes;
  const folder = await mkdtemp(join(tmpdir(), 'vorn-index-'));
  try {
    const indexFile = join(folder, 'index');
    const anyId = '1'.repeat(emptyTree.length); // matches no content, so that git looks at each file
    const input = Buffer.concat(
      compared.flatMap((path) => [Buffer.from(`100644 ${anyId}\t`), Buffer.from(onDisk(path)), Buffer.of(0)]),
    );
    const fill = ['-c', 'core.splitIndex=false', 'update-index', '-z', '--index-info']; // a split one leaves a part in .git
    await readGit(root, fill, { signal: options.signal, input, indexFile });
    return [...changes, ...(await readChanges(root, ['--no-renames', emptyTree], { ...options, indexFile }))];
  } finally {
    await rm(folder, { recursive: true, force: true });
  }
}

/** Git would give up at a file that it cannot read, and read all of a large one, if only to name it by its hash. */
async function isFitToCompare(path: string): Promise<boolean> {
  try {
    await access(onDisk(path), constants.R_OK);
    return (await stat(onDisk(path))).size <= LARGEST_TEXT;
  } catch (error) {
    return !isForbidden(error);
  }
}

/** Leaves patches to the first entries that they fit for, within so many bytes in all, and turns these into text. */
export function fitPatches<Entry extends Patch>(entries: Entry[], budget: number): Entry[] {
  let left = budget;
  return entries.map((entry) => {
    if (entry.patch === null) return entry;
    if (entry.patch.length > left) return { ...entry, patch: null, patch_omitted: true };
    left -= entry.patch.length;
    return { ...entry, patch: Buffer.from(entry.patch, 'latin1').toString() };
  });
}
