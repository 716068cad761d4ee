import { join } from 'node:path';
import { sniff } from '../content-sniff';
import { openFile } from '../files';
import { findRepository, meanwhile, type NoRepository, withoutForeignFilters } from '../git';
import {
  type Change,
  fitPatches,
  LARGEST_TEXT,
  MOST_ENTRIES,
  type Patch,
  patchBudget,
  pathArguments,
  pathList,
  readChanges,
  readUntracked,
} from '../git-changes';
import { type HeadState, readStatus, type StatusEntry } from '../git-status';
import { nullable, record, text } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

type Entry = StatusEntry & Patch;

type Result =
  ({ variant: 'working_tree'; root: string; entries: Entry[]; truncated_at: number | null } & HeadState) | NoRepository;

const fields = record({ path: text, patch_budget_bytes: patchBudget, paths: nullable(pathList) });

export const gitWorkingTree1 = defineOperation({
  name: 'git.working_tree',
  version: 1,
  input: fields,
  async run({ path, patch_budget_bytes: budget, paths }, { workdir, signal }): Promise<Result> {
    const folder = resolvePath(workdir, path);
    const foreign = meanwhile(withoutForeignFilters(folder, signal));
    const repository = await findRepository(folder, signal);
    if ('variant' in repository) return repository;
    const { root, head, emptyTree } = repository;
    const filters = await foreign;
    const scope = pathArguments(paths);

    const options = { budget, signal, settings: filters };
    const compare = (...args: string[]) => readChanges(root, [...args, head ?? emptyTree, ...scope], options);

    const listed = new Map<string, StatusEntry>();
    let cut = false;
    const list = (entry: StatusEntry) => {
      const known = listed.get(entry.path);
      if (known)
        known.unstaged = entry.unstaged; // taken out of the index, and still there as a file
      else if (listed.size < MOST_ENTRIES) listed.set(entry.path, entry);
      else cut = true;
    };
    const status = readStatus(root, list, { signal, filters, scope });
    const [state, tracked] = await Promise.all([status, compare('--no-renames')]);

    // What is a rename, and of what, the status has said; here only those are paired that it knows.
    const entries = [...listed.values()];
    const anyRenamed = entries.some((entry) => entry.orig_path !== null);
    const untrackedPaths = entries.filter((entry) => entry.unstaged === 'untracked').map((entry) => entry.path);
    const [renamed, untracked] = await Promise.all([
      anyRenamed ? compare('--find-renames', '--diff-filter=R') : [],
      readUntracked(repository, untrackedPaths, options),
    ]);
    const pairs = byPath(renamed);
    const known = byPath(tracked);
    const found = byPath(untracked);
    const described = entries.map(async (entry): Promise<Entry> => {
      const { path, orig_path } = entry;
      const pair = pairs.get(path);
      const inRepository =
        pair && pair.orig_path === orig_path ? [pair] : [known.get(orig_path ?? ''), known.get(path)];
      const patch = joinPatches([...inRepository, found.get(path)].filter((patch) => patch !== undefined));
      const isText = patch.binary && (await isLargeText(join(root, path)));
      return { ...entry, ...patch, ...(isText && { binary: false, patch_omitted: true }) };
    });
    return {
      variant: 'working_tree',
      root,
      entries: fitPatches(await Promise.all(described), budget),
      truncated_at: cut ? MOST_ENTRIES : null,
      ...state,
    };
  },
});

const byPath = (changes: Change[]) => new Map(changes.map((change) => [change.path, change]));

/** What happened to one entry can take several patches, such as when one file went and another came in its place. */
function joinPatches(patches: Patch[]): Patch {
  const binary = patches.some((patch) => patch.binary);
  const patch_omitted = !binary && patches.some((patch) => patch.patch_omitted);
  const sum = (side: 'additions' | 'deletions') =>
    patches.reduce<number | null>(
      (total, { [side]: lines }) => (total === null || lines === null ? null : total + lines),
      0,
    );
  const shown = patches.length > 0 && !binary && !patch_omitted;
  return {
    binary,
    patch_omitted,
    additions: sum('additions'),
    deletions: sum('deletions'),
    patch: shown ? patches.map(({ patch }) => patch).join('') : null,
  };
}

/** Git takes what is too large to compare for binary. */
async function isLargeText(path: string): Promise<boolean> {
  const file = await openFile(path);
  if (typeof file === 'string') return false;
  try {
    return (await file.stat()).size > LARGEST_TEXT && (await sniff(file)).kind === 'text';
  } finally {
    await file.close();
  }
}
