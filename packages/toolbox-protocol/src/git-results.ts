/** What a device answers about a repository, as the client holds it. */
export type GitWorkingTreeResult = GitWorkingTree | GitNoAnswer;
export type GitLogPageResult = GitLogPage | { variant: 'expired_cursor' } | GitNoAnswer;

/** No repository there, or no git on the device. */
export interface GitNoAnswer {
  variant: 'not_a_repo' | 'git_unavailable';
}

export interface GitWorkingTree {
  variant: 'working_tree';
  /** Absolute; the entries' paths are relative to it. */
  root: string;
  /** Null before the first commit. */
  headOid: string | null;
  /** Null while HEAD is detached. */
  branch: string | null;
  upstream: GitUpstream | null;
  inProgress: 'merge' | 'rebase' | 'cherry_pick' | 'revert' | 'bisect' | null;
  entries: GitWorkingTreeEntry[];
  /** Set when the list was cut: after how many entries. */
  truncatedAt: number | null;
}

export interface GitUpstream {
  name: string;
  ahead: number | null;
  behind: number | null;
}

export type GitChangeKind =
  'modified' | 'type_changed' | 'added' | 'deleted' | 'renamed' | 'copied' | 'unmerged' | 'untracked';

export interface GitWorkingTreeEntry {
  path: string;
  /** Index against HEAD. */
  staged: GitChangeKind | null;
  /** Files against the index. */
  unstaged: GitChangeKind | null;
  origPath: string | null;
  additions: number | null;
  deletions: number | null;
  binary: boolean;
  /** Files against HEAD. */
  patch: string | null;
  /** There is a patch, which was too large to come along. */
  patchOmitted: boolean;
}

export interface GitLogPage {
  variant: 'page';
  root: string;
  headOid: string | null;
  /** Where the walk began; on its first page alone. */
  tips: { name: string; oid: string }[] | null;
  commits: GitLogCommit[];
  /** Null on the last page. */
  nextCursor: string | null;
}

export interface GitLogCommit {
  oid: string;
  parents: string[];
  authorName: string;
  authorEmail: string;
  /** With the offset from UTC that the commit recorded. */
  authoredAt: string;
  committedAt: string;
  subject: string;
  refs: { name: string; kind: 'local_branch' | 'remote_branch' | 'tag' | 'head' }[];
}
