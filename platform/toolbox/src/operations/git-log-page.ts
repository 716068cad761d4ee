import { findRepository, GitFailure, type NoRepository } from '../git';
import type { Commit, LoggedCommit } from '../git-commits';
import { readCursor, readHistory, writeCursor } from '../git-history';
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
    const place = tips ? { tips: tips.map(({ oid }) => oid), skip: 0, shown: [] } : readCursor(cursor ?? '');
    if (!place) return { variant: 'expired_cursor' };
    try {
      const { commits, next } = await readHistory(root, place, limit, signal);
      return {
        variant: 'page',
        root,
        commits: commits.map((logged) => ({ ...logged.commit, refs: describeRefs(logged, head) })),
        head_oid: head,
        next_cursor: next && writeCursor(next),
        tips,
      };
    } catch (error) {
      // git clears commits away some time after the last ref to them is gone
      const isGone = error instanceof GitFailure && /bad object|could not read|failed to traverse/i.test(error.stderr);
      if (isGone && !tips) return { variant: 'expired_cursor' };
      throw error;
    }
  },
});

const KINDS = ['local_branch', 'remote_branch', 'tag'] as const;

function describeRefs({ commit, refs }: LoggedCommit, head: string | null): Ref[] {
  const named = refs.flatMap((ref) => {
    const kind = KINDS[REF_FOLDERS.findIndex((folder) => ref.startsWith(folder))];
    return kind ? [{ name: shortName(ref), kind }] : [];
  });
  return commit.oid === head ? [{ name: 'HEAD', kind: 'head' }, ...named] : named;
}
