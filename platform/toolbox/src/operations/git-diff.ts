import { findRepository, GitFailure, meanwhile, type NoRepository } from '../git';
import {
  type Change,
  fitPatches,
  MOST_ENTRIES,
  patchBudget,
  pathArguments,
  pathList,
  readChanges,
} from '../git-changes';
import { findCommits } from '../git-objects';
import { nullable, record, text } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

type Result =
  | {
      variant: 'diff';
      root: string;
      from_oid: string | null;
      to_oid: string;
      entries: Change[];
      truncated_at: number | null;
    }
  | { variant: 'unknown_rev'; which: 'from' | 'to' }
  | NoRepository;

const fields = record({
  path: text,
  to: text,
  from: nullable(text),
  patch_budget_bytes: patchBudget,
  paths: nullable(pathList),
});

export const gitDiff1 = defineOperation({
  name: 'git.diff',
  version: 1,
  input: fields,
  async run({ path, to, from, patch_budget_bytes: budget, paths }, { workdir, signal }): Promise<Result> {
    const folder = resolvePath(workdir, path);
    const resolve = (...revisions: string[]) =>
      meanwhile(
        findCommits(folder, revisions, signal).catch((error): null[] => {
          if (error instanceof GitFailure) return []; // git stops with an error if a branch has no upstream
          throw error;
        }),
      );
    const destination = resolve(to, `${to}^{commit}^`);
    const source = from === null ? [] : resolve(from);
    const repository = await findRepository(folder, signal);
    if ('variant' in repository) return repository;
    const { root, emptyTree } = repository;
    const [to_oid, parent] = await destination;
    const [base] = await source;
    if (!to_oid) return { variant: 'unknown_rev', which: 'to' };
    if (from !== null && !base) return { variant: 'unknown_rev', which: 'from' };

    const from_oid = base ?? parent ?? null;
    const sides = [from_oid ?? emptyTree, to_oid, ...pathArguments(paths)];
    const changes = await readChanges(root, ['--find-renames', ...sides], { budget, signal }).catch((error) => {
      // A partial clone may lack the contents of files, which are not fetched for this. The list of changes doesn't
      // need them.
      if (!(error instanceof GitFailure && error.stderr.includes('promisor remote'))) throw error;
      return readChanges(root, ['--find-renames=100%', ...sides], { budget, signal, listOnly: true });
    });
    const entries = fitPatches(changes.slice(0, MOST_ENTRIES).map(withoutBareHeader), budget);
    return {
      variant: 'diff',
      root,
      from_oid,
      to_oid,
      entries,
      truncated_at: changes.length > MOST_ENTRIES ? MOST_ENTRIES : null,
    };
  },
});

/** Removes the patch of a file that was only moved or changed its mode, since it has no lines to show. */
function withoutBareHeader(change: Change): Change {
  const bare = change.additions === 0 && change.deletions === 0;
  return bare ? { ...change, patch: null, patch_omitted: false } : change;
}
