import { z } from '@vorn/gateway-api/z';
import { commitMembers, commitOf, GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

export const GitCommitInfoV1Schema = z.strictObject({
  ...commitMembers,
  message: z.string(),
  message_truncated: z.boolean(),
});

export const GitCommitInfoCommitInfoV1Schema = variant('commit_info', {
  root: z.string(),
  commits: z.array(GitCommitInfoV1Schema),
  unknown: z.array(z.string()),
  omitted: z.array(z.string()),
});

export const GitCommitInfoResultV1Schema = z.discriminatedUnion('variant', [
  GitCommitInfoCommitInfoV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

export const GitCommitInfoResultSchema = GitCommitInfoResultV1Schema.transform((wire) => {
  if (wire.variant !== 'commit_info') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    commits: wire.commits.map((commit) => ({
      ...commitOf(commit),
      /** As recorded, with the line feed at its end. */
      message: commit.message,
      messageTruncated: commit.message_truncated,
    })),
    /** Ids that were asked for and are no commits. */
    unknown: wire.unknown,
    /** Commits that were left out because the answer would be too large. */
    omitted: wire.omitted,
  };
});

export function gitCommitInfoVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: pathInput.extend({ oids: z.array(z.string()).min(1).max(200) }),
      result: GitCommitInfoResultV1Schema,
    },
  ];
}
