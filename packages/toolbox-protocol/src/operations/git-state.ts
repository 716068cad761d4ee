import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import {
  GitInProgressV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
  GitUpstreamV1Schema,
  pathInput,
} from './git-shared';
import { count, type OperationVersion, variant } from './record-parts';

export const GitStateStateV1Schema = variant('state', {
  /** Absolute, like that of every git answer. */
  root: z.string(),
  staged_count: count,
  unstaged_count: count,
  untracked_count: count,
  /** Null while HEAD is detached. */
  branch: nullableString,
  /** Null before the first commit. */
  head_oid: nullableString,
  in_progress: nullable(GitInProgressV1Schema),
  upstream: nullable(GitUpstreamV1Schema),
});

export const GitStateResultV1Schema = z.discriminatedUnion('variant', [
  GitStateStateV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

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

export function gitStateVersions(): OperationVersion[] {
  return [{ version: 1, input: pathInput, result: GitStateResultV1Schema }];
}
