/*
 * Describes the uncommitted changes of a repository, file by file, together with the state of
 * HEAD. `GitWorkingTreeResultSchema` parses an answer, then builds the client's record with
 * `headOf` for the top level and `readChange` for each entry. Both helpers pick named members, so
 * what is special to this operation is added beside them.
 */
import { nullable } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import {
  changeMembers,
  GitChangeKindV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
  headMembers,
  headOf,
  pathInput,
  pathspecs,
  readChange,
} from './git-shared';
import { count, nullableCount, type OperationVersion, variant } from './record-parts';

/**
 * Has two kinds where a diff entry has one, because a file can differ on both sides of the index.
 * A new file that was staged and then edited has `staged: 'added'` and `unstaged: 'modified'`.
 */
export const GitWorkingTreeEntryV1Schema = z.strictObject({
  ...changeMembers,
  staged: nullable(GitChangeKindV1Schema),
  unstaged: nullable(GitChangeKindV1Schema),
});

export const GitWorkingTreeTreeV1Schema = variant('working_tree', {
  root: z.string(),
  entries: z.array(GitWorkingTreeEntryV1Schema),
  truncated_at: nullableCount,
  ...headMembers,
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
    ...headOf(wire),
    entries: wire.entries.map((entry) => ({
      ...readChange(entry),
      /** How the index differs from HEAD. */
      staged: entry.staged,
      /** How the files on the disk differ from the index. */
      unstaged: entry.unstaged,
    })),
    /** After how many entries the list was cut. Null when it is complete. */
    truncatedAt: wire.truncated_at,
  };
});
export type GitWorkingTreeResult = z.infer<typeof GitWorkingTreeResultSchema>;
/**
 * Narrows the result to the one variant with entries, for code that has already dealt with the
 * refusals.
 */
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
