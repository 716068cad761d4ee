import { type LoggedCommit, readCommits } from './git-commits';

/**
 * A place in the history as git walks it from these tips, latest first. New commits don't move it, since the tips are
 * ids. Some commits behind the place may have been shown ahead of their turn.
 */
export interface HistoryPlace {
  tips: string[];
  skip: number;
  /** Counted from the place. */
  shown: number[];
}

export function writeCursor({ tips, skip, shown }: HistoryPlace): string {
  return [skip, shown.join(','), ...tips].join(' ');
}

export function readCursor(cursor: string): HistoryPlace | null {
  const [, skip, shown = '', tips = ''] = /^(\d{1,9}) (\d+(?:,\d+)*)?((?: [\da-f]{40,64})+)$/.exec(cursor) ?? [];
  if (skip === undefined) return null;
  return { tips: tips.trim().split(' '), skip: Number(skip), shown: shown.split(',').filter(Boolean).map(Number) };
}

/** So many commits behind a page are looked at for children of the page's commits: clocks differ. */
const LOOK_AHEAD = 50;

/**
 * The commits from a place on, each after all its children, and the place behind them; null at the end of the history.
 * Git itself could only promise that order after a walk through the whole history.
 */
export async function readHistory(
  root: string,
  { tips, skip, shown }: HistoryPlace,
  limit: number,
  signal: AbortSignal,
): Promise<{ commits: LoggedCommit[]; next: HistoryPlace | null }> {
  if (tips.length === 0) return { commits: [], next: null }; // without any, git would begin at HEAD
  for (let count = limit + shown.length + LOOK_AHEAD; ; count *= 4) {
    const found: LoggedCommit[] = [];
    const args = [`--skip=${skip}`, `--max-count=${count}`, ...tips];
    await readCommits(root, args, (commit) => found.push(commit), { withRefs: true, signal });
    const taken = new Set(shown);
    const commits = takeParentsLast(found, taken, limit);
    const isWhole = found.length < count;
    // among commits of the same second, a child can come long after its parent
    if (!isWhole && timeOf(found.at(-1)) === timeOf(commits.at(-1))) continue;
    const first = found.findIndex((_, at) => !taken.has(at));
    const ahead = [...taken].filter((at) => at > first).map((at) => at - first);
    return { commits, next: first < 0 ? null : { tips, skip: skip + first, shown: ahead } };
  }
}

const timeOf = (logged?: LoggedCommit) => Date.parse(logged?.commit.committed_at ?? '');

/** Takes the first commits that wait for no child, and notes where they stood. */
function takeParentsLast(found: LoggedCommit[], taken: Set<number>, limit: number): LoggedCommit[] {
  const children = new Map<string, number>();
  const count = ({ commit }: LoggedCommit, step: number) => {
    for (const parent of commit.parents) children.set(parent, (children.get(parent) ?? 0) + step);
  };
  found.forEach((commit, at) => {
    if (!taken.has(at)) count(commit, 1);
  });
  const commits: LoggedCommit[] = [];
  while (commits.length < limit) {
    const at = found.findIndex(({ commit }, at) => !taken.has(at) && !children.get(commit.oid));
    const commit = found[at];
    if (!commit) break;
    taken.add(at);
    count(commit, -1);
    commits.push(commit);
  }
  return commits;
}
