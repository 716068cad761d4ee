import { findRepository, GitFailure, type NoRepository } from '../git';
import { type Commit, type LoggedCommit, readCommits } from '../git-commits';
import { BRANCH_QUESTIONS, findDefaultTips, findTips, REF_FOLDERS, shortName, type Tip } from '../git-tips';
import { list, nullable, optional, record, text, whole } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

interface Ref {
  name: string;
  kind: 'local_branch' | 'remote_branch' | 'tag' | 'head';
}

interface Page {
  variant: 'page';
  root: string;
  commits: (Commit & { refs: Ref[] })[];
  head_oid: string | null;
  next_cursor: string | null;
  tips: Tip[] | null;
}

type Result = Page | { variant: 'expired_cursor' } | NoRepository;

const fields = record({
  path: text,
  cursor: nullable(text),
  limit: optional(whole(1, 200), 50),
  refs: nullable(list(text, 0, 32)),
});

export const gitLogPage2 = defineOperation({
  name: 'git.log_page',
  version: 2,
  input: fields,
  async run({ path, cursor, limit, refs }, { workdir, signal }): Promise<Result> {
    const folder = resolvePath(workdir, path);
    const isDefault = cursor === null && refs === null;
    const repository = await findRepository(folder, signal, isDefault ? BRANCH_QUESTIONS : []);
    if ('variant' in repository) return repository;
    const { root, head } = repository;

    const tips =
      cursor !== null ? null : refs ? await findTips(root, refs, signal) : await findDefaultTips(repository, signal);
    const place = tips ? { skip: 0, starts: tips.map(({ oid }) => oid) } : readCursor(cursor ?? '');
    if (!place) return { variant: 'expired_cursor' };
    const { skip, starts } = place;
    const found: LoggedCommit[] = [];
    const args = [`--skip=${skip}`, `--max-count=${limit + 1}`, ...starts];
    try {
      // Without any start, git would begin at HEAD.
      if (starts.length > 0) await readCommits(root, args, (commit) => found.push(commit), { withRefs: true, signal });
      return {
        variant: 'page',
        root,
        commits: childrenFirst(found.slice(0, limit)).map((logged) => ({
          ...logged.commit,
          refs: describeRefs(logged, head),
        })),
        head_oid: head,
        next_cursor: found.length > limit ? [skip + limit, ...starts].join(' ') : null,
        tips,
      };
    } catch (error) {
      // Some time after the last ref to a commit was removed, git deletes the commit.
      const isGone = error instanceof GitFailure && /bad object|could not read|failed to traverse/i.test(error.stderr);
      if (isGone && !tips) return { variant: 'expired_cursor' };
      throw error;
    }
  },
});

/**
 * Reads a cursor: the number of commits that were shown, and the ids at which the history began. New commits therefore
 * don't shift the pages.
 */
function readCursor(cursor: string): { skip: number; starts: string[] } | null {
  const [, skip, starts] = /^(\d{1,9})((?: [\da-f]{40,64})+)$/.exec(cursor) ?? [];
  return starts === undefined ? null : { skip: Number(skip), starts: starts.trim().split(' ') };
}

/**
 * Puts children before their parents. Git sorts by time, which is wrong if clocks differ or many commits have the same
 * second. Git's own option for this would have to read the whole history.
 */
function childrenFirst(commits: LoggedCommit[]): LoggedCommit[] {
  const rest = [...commits];
  return commits.flatMap(() => {
    const parents = new Set(rest.flatMap(({ commit }) => commit.parents));
    const next = rest.findIndex(({ commit }) => !parents.has(commit.oid));
    return rest.splice(next, 1);
  });
}

const KINDS = ['local_branch', 'remote_branch', 'tag'] as const;

function describeRefs({ commit, refs }: LoggedCommit, head: string | null): Ref[] {
  const named = refs.flatMap((ref) => {
    const kind = KINDS[REF_FOLDERS.findIndex((folder) => ref.startsWith(folder))];
    return kind ? [{ name: shortName(ref), kind }] : [];
  });
  return commit.oid === head ? [{ name: 'HEAD', kind: 'head' }, ...named] : named;
}
