/*
 * Describes a git push and its possible answers. Several outcomes share `root` and `branch`, but
 * `remote` is written out per record because its form differs: a string in some, nullable in
 * `no_upstream` and absent in `no_remote`. `gitPushVersions` joins the outcomes into one union.
 */
import { nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

const root = z.string();
const branch = z.string();

export const GitPushPushedV1Schema = variant('pushed', { root, branch, remote: z.string() });
/**
 * Carries `stderr` but no `exit_code`, while `push_failed` has both. Code that handles the two
 * together can't count on an exit code.
 */
export const GitPushRejectedV1Schema = variant('rejected', { root, branch, remote: z.string(), stderr: z.string() });
export const GitPushPushFailedV1Schema = variant('push_failed', {
  root,
  branch,
  /** Empty when it failed before the remote was known. */
  remote: z.string(),
  exit_code: z.number(),
  stderr: z.string(),
});
/**
 * Null is a valid `remote` here, whereas `push_failed` has an empty string for an unknown one, so
 * the two need different tests.
 */
export const GitPushNoUpstreamV1Schema = variant('no_upstream', { root, branch, remote: nullableString });
export const GitPushNoRemoteV1Schema = variant('no_remote', { root, branch });
export const GitPushDetachedHeadV1Schema = variant('detached_head', {});
export const GitPushUnbornBranchV1Schema = variant('unborn_branch', {});

export function gitPushVersions(): OperationVersion[] {
  return [
    {
      input: pathInput.extend({
        /** Publishes a branch that has no upstream yet. */
        set_upstream: z.boolean().default(false),
      }),
      result: z.discriminatedUnion('variant', [
        GitPushPushedV1Schema,
        GitPushRejectedV1Schema,
        GitPushPushFailedV1Schema,
        GitPushNoUpstreamV1Schema,
        GitPushNoRemoteV1Schema,
        GitPushDetachedHeadV1Schema,
        GitPushUnbornBranchV1Schema,
        GitNotARepoV1Schema,
        GitUnavailableV1Schema,
      ]),
    },
  ];
}
