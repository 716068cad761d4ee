import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { commitMembers, commitOf, GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

/** "head" marks where HEAD is, on a branch or not. */
export const GitRefKindV2Schema = z.enum(['local_branch', 'remote_branch', 'tag', 'head']);
export const GitRefV2Schema = z.strictObject({ name: z.string(), kind: GitRefKindV2Schema });

export const GitCommitV2Schema = z.strictObject({ ...commitMembers, refs: z.array(GitRefV2Schema) });

export const GitTipV2Schema = z.strictObject({ name: z.string(), oid: z.string() });

export const GitLogPagePageV2Schema = variant('page', {
  root: z.string(),
  commits: z.array(GitCommitV2Schema),
  head_oid: nullableString,
  next_cursor: nullableString,
  tips: nullable(z.array(GitTipV2Schema)),
});
/** The cursor is no longer valid: the log has to be read from the beginning. */
export const GitLogPageExpiredCursorV1Schema = variant('expired_cursor', {});

export const GitLogPageResultV2Schema = z.discriminatedUnion('variant', [
  GitLogPagePageV2Schema,
  GitLogPageExpiredCursorV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

export const GitLogPageResultSchema = GitLogPageResultV2Schema.transform((wire) => {
  if (wire.variant !== 'page') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    headOid: wire.head_oid,
    /** The refs at which the log began. Only on the first page. */
    tips: wire.tips,
    commits: wire.commits.map((commit) => ({ ...commitOf(commit), refs: commit.refs })),
    /** Null on the last page. */
    nextCursor: wire.next_cursor,
  };
});
export type GitLogPageResult = z.infer<typeof GitLogPageResultSchema>;
export type GitLogPage = Extract<GitLogPageResult, { variant: 'page' }>;
export type GitLogCommit = GitLogPage['commits'][number];

export function gitLogPageVersions(): OperationVersion[] {
  return [
    {
      version: 2,
      input: pathInput.extend({
        cursor: nullableString,
        limit: z.number().min(1).max(200).default(50),
        /** By default, the checked-out branch, its upstream and the remote's default branch. */
        refs: nullable(z.array(z.string()).max(32)),
      }),
      result: GitLogPageResultV2Schema,
    },
  ];
}
