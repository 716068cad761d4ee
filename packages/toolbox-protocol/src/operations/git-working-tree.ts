import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import {
  GitChangeKindV1Schema,
  GitInProgressV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
  GitUpstreamV1Schema,
  pathInput,
  pathspecs,
} from './git-shared';
import { count, nullableCount, type OperationVersion, variant } from './record-parts';

export const GitWorkingTreeEntryV1Schema = z.strictObject({
  /** From the repository's top; after a rename, the new one. */
  path: z.string(),
  binary: z.boolean(),
  /** There is a patch, which was too large to come along. */
  patch_omitted: z.boolean(),
  additions: nullableCount,
  deletions: nullableCount,
  orig_path: nullableString,
  /** Files against HEAD. */
  patch: nullableString,
  /** Index against HEAD. */
  staged: nullable(GitChangeKindV1Schema),
  /** Files against the index. */
  unstaged: nullable(GitChangeKindV1Schema),
});

export const GitWorkingTreeTreeV1Schema = variant('working_tree', {
  root: z.string(),
  entries: z.array(GitWorkingTreeEntryV1Schema),
  branch: nullableString,
  head_oid: nullableString,
  in_progress: nullable(GitInProgressV1Schema),
  /** After how many entries the list was cut. */
  truncated_at: nullableCount,
  upstream: nullable(GitUpstreamV1Schema),
});

export const GitWorkingTreeResultV1Schema = z.discriminatedUnion('variant', [
  GitWorkingTreeTreeV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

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

export function gitWorkingTreeVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: pathInput.extend({ patch_budget_bytes: count.default(262_144), paths: nullable(pathspecs) }),
      result: GitWorkingTreeResultV1Schema,
    },
  ];
}
