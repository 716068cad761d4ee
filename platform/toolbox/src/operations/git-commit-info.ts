import { findRepository, meanwhile, type NoRepository } from '../git';
import { type Commit, type LoggedCommit, readCommits } from '../git-commits';
import { findCommits } from '../git-objects';
import { list, record, text } from '../input';
import { defineOperation } from '../operation';
import { resolvePath } from '../paths';

/** Limits the messages of one answer, in bytes. */
const MOST_MESSAGES = 4 * 1024 * 1024;

interface CommitInfo extends Commit {
  message: string;
  message_truncated: boolean;
}

type Result =
  { variant: 'commit_info'; root: string; commits: CommitInfo[]; unknown: string[]; omitted: string[] } | NoRepository;

const fields = record({ path: text, oids: list(text, 1, 200) });

export const gitCommitInfo1 = defineOperation({
  name: 'git.commit_info',
  version: 1,
  input: fields,
  async run({ path, oids }, { workdir, signal }): Promise<Result> {
    const folder = resolvePath(workdir, path);
    const ids = oids.map((oid) => (/^[\da-f]{4,}$/i.test(oid) ? oid : '')); // a name could also lead to a commit
    const search = meanwhile(findCommits(folder, ids, signal));
    const repository = await findRepository(folder, signal);
    if ('variant' in repository) return repository;
    const { root } = repository;
    const resolved = await search;
    const wanted = resolved.filter((oid) => oid !== null);
    const commits = new Map<string, CommitInfo>();
    let size = 0;
    const take = ({ commit, message, message_truncated }: LoggedCommit) => {
      size += message.length;
      if (size <= MOST_MESSAGES) commits.set(commit.oid, { ...commit, message, message_truncated });
    };
    if (wanted.length > 0)
      await readCommits(root, ['--no-walk=unsorted', ...wanted], take, { withRefs: false, signal });
    return {
      variant: 'commit_info',
      root,
      commits: [...commits.values()],
      unknown: oids.filter((_, at) => resolved[at] === null),
      omitted: oids.filter((_, at) => resolved[at] && !commits.has(resolved[at])),
    };
  },
});
