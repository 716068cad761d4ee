import type { z } from '@vorn/gateway-api/z';
import { GitCommitInfoResultV1Schema } from './operations/git-commit-info';
import { GitDiffResultV1Schema } from './operations/git-diff';
import { GitLogPageResultV2Schema } from './operations/git-log-page';
import { GitShowFileResultV1Schema } from './operations/git-show-file';
import { GitStateResultV1Schema } from './operations/git-state';
import { GitWorkingTreeResultV1Schema } from './operations/git-working-tree';

// What a device answers about a repository, as the client holds it. Every `root` is absolute, and the entries' paths are
// relative to it.

export const GitStateResultSchema = GitStateResultV1Schema.transform((wire) => {
  if (wire.variant !== 'state') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    /** Null before the first commit. */
    headOid: wire.head_oid,
    /** Null while HEAD is detached. */
    branch: wire.branch,
    upstream: wire.upstream,
    stagedCount: wire.staged_count,
    unstagedCount: wire.unstaged_count,
    untrackedCount: wire.untracked_count,
    inProgress: wire.in_progress,
  };
});
export type GitStateResult = z.infer<typeof GitStateResultSchema>;

export const GitWorkingTreeResultSchema = GitWorkingTreeResultV1Schema.transform((wire) => {
  if (wire.variant !== 'working_tree') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    headOid: wire.head_oid,
    branch: wire.branch,
    upstream: wire.upstream,
    inProgress: wire.in_progress,
    entries: wire.entries.map((entry) => ({
      path: entry.path,
      /** Index against HEAD. */
      staged: entry.staged,
      /** Files against the index. */
      unstaged: entry.unstaged,
      /** Where a renamed or copied file comes from. */
      origPath: entry.orig_path,
      additions: entry.additions,
      deletions: entry.deletions,
      binary: entry.binary,
      /** Files against HEAD. */
      patch: entry.patch,
      /** There is a patch, which was too large to come along: ask again for these `paths`. */
      patchOmitted: entry.patch_omitted,
    })),
    /** Set when the list was cut: after how many entries. */
    truncatedAt: wire.truncated_at,
  };
});
export type GitWorkingTreeResult = z.infer<typeof GitWorkingTreeResultSchema>;
export type GitWorkingTree = Extract<GitWorkingTreeResult, { variant: 'working_tree' }>;

export const GitLogPageResultSchema = GitLogPageResultV2Schema.transform((wire) => {
  if (wire.variant !== 'page') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    headOid: wire.head_oid,
    /** Where the walk began; on its first page alone. */
    tips: wire.tips,
    commits: wire.commits.map((commit) => ({
      oid: commit.oid,
      parents: commit.parents,
      authorName: commit.author_name,
      authorEmail: commit.author_email,
      /** With the offset from UTC that the commit recorded. */
      authoredAt: commit.authored_at,
      committedAt: commit.committed_at,
      subject: commit.subject,
      refs: commit.refs,
    })),
    /** Null on the last page. */
    nextCursor: wire.next_cursor,
  };
});
export type GitLogPageResult = z.infer<typeof GitLogPageResultSchema>;
export type GitLogPage = Extract<GitLogPageResult, { variant: 'page' }>;
export type GitLogCommit = GitLogPage['commits'][number];

export const GitDiffResultSchema = GitDiffResultV1Schema.transform((wire) => {
  if (wire.variant !== 'diff') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    /** Null when a first commit was compared with nothing. */
    fromOid: wire.from_oid,
    toOid: wire.to_oid,
    entries: wire.entries.map((entry) => ({
      path: entry.path,
      origPath: entry.orig_path,
      kind: entry.kind,
      additions: entry.additions,
      deletions: entry.deletions,
      binary: entry.binary,
      patch: entry.patch,
      patchOmitted: entry.patch_omitted,
    })),
    truncatedAt: wire.truncated_at,
  };
});

export const GitCommitInfoResultSchema = GitCommitInfoResultV1Schema.transform((wire) => {
  if (wire.variant !== 'commit_info') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    commits: wire.commits.map((commit) => ({
      oid: commit.oid,
      parents: commit.parents,
      authorName: commit.author_name,
      authorEmail: commit.author_email,
      authoredAt: commit.authored_at,
      committedAt: commit.committed_at,
      subject: commit.subject,
      /** As recorded, with the line feed at its end. */
      message: commit.message,
      messageTruncated: commit.message_truncated,
    })),
    /** Asked for, but no commits. */
    unknown: wire.unknown,
    /** Asked for, but left out. */
    omitted: wire.omitted,
  };
});

export const GitShowFileResultSchema = GitShowFileResultV1Schema;
