import { findRepository, meanwhile, type NoRepository, withoutForeignFilters } from '../git';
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
    const folder = resolvePath(workdir, path);
    const filters = meanwhile(withoutForeignFilters(folder, signal));
    const repository = await findRepository(folder, signal);
    if ('variant' in repository) return repository;
    const counts = { staged_count: 0, unstaged_count: 0, untracked_count: 0 };
    const head = await readStatus(
      repository,
      ({ staged, unstaged }) => {
        if (staged) counts.staged_count++;
        if (unstaged === 'untracked') counts.untracked_count++;
        else if (unstaged) counts.unstaged_count++;
      },
      { signal, filters: await filters },
    );
    return { variant: 'state', root: repository.root, ...counts, ...head };
  },
});
