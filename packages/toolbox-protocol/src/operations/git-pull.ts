/*
 * Describes a git pull, whose request is just a folder, and its possible answers. Small shared
 * parts are combined into one closed record per outcome, and `gitPullVersions` joins these with
 * the two refusals common to the git operations. The `variant` tag decides which record an answer
 * is held against.
 */
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

const root = z.string();
const branch = z.string();
const remote = z.string();
/**
 * Spread into two records, so that its members lie beside `root` and `remote` and not in a nested
 * object.
 */
const failure = { exit_code: z.number(), stderr: z.string() };

export const GitPullPulledV1Schema = variant('pulled', {
  root,
  branch,
  remote,
  from_oid: z.string(),
  to_oid: z.string(),
});
export const GitPullUpToDateV1Schema = variant('up_to_date', { root, branch, remote });
export const GitPullDivergedV1Schema = variant('diverged', { root, branch, remote });
export const GitPullUpstreamGoneV1Schema = variant('upstream_gone', { root, branch, remote });
/**
 * Has no `branch`, unlike `pull_failed`. An answer that adds one here fails to parse.
 */
export const GitPullFetchFailedV1Schema = variant('fetch_failed', { root, remote, ...failure });
export const GitPullPullFailedV1Schema = variant('pull_failed', { root, branch, remote, ...failure });
export const GitPullNoUpstreamV1Schema = variant('no_upstream', { root, branch });
export const GitPullDetachedHeadV1Schema = variant('detached_head', {});
export const GitPullUnbornBranchV1Schema = variant('unborn_branch', {});

/**
 * A new outcome has to be listed here too, because a tag that the union lacks makes the whole
 * answer fail.
 */
export function gitPullVersions(): OperationVersion[] {
  return [
    {
      input: pathInput,
      result: z.discriminatedUnion('variant', [
        GitPullPulledV1Schema,
        GitPullUpToDateV1Schema,
        GitPullDivergedV1Schema,
        GitPullUpstreamGoneV1Schema,
        GitPullFetchFailedV1Schema,
        GitPullPullFailedV1Schema,
        GitPullNoUpstreamV1Schema,
        GitPullDetachedHeadV1Schema,
        GitPullUnbornBranchV1Schema,
        GitNotARepoV1Schema,
        GitUnavailableV1Schema,
      ]),
    },
  ];
}
