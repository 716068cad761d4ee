import { findWorkTree, type NoRepository } from '../git';
import { type HeadState, readStatus } from '../git-status';
import { record, text } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

type Result =
  | ({
      variant: 'state';
      root: string;
      staged_count: number;
      unstaged_count: number;
      untracked_count: number;
    } & HeadState)
  | NoRepository;

const fields = record({ path: text });

export const gitState1 = defineOperation({
  name: 'git.state',
  version: 1,
  input: fields,
  async run({ path }, { workdir, signal }): Promise<Result> {
    const root = await findWorkTree(resolvePath(workdir, path), signal);
    if (typeof root !== 'string') return root;
    const counts = { staged_count: 0, unstaged_count: 0, untracked_count: 0 };
    const head = await readStatus(
      root,
      ({ kind, staged, unstaged }) => {
        if (kind === 'untracked') counts.untracked_count++;
        else if (kind === 'unmerged') counts.unstaged_count++;
        else {
          if (staged !== '.') counts.staged_count++;
          if (unstaged !== '.') counts.unstaged_count++;
        }
      },
      signal,
    );
    return { variant: 'state', root, ...counts, ...head };
  },
});
