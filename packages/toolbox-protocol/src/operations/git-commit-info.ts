import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

export const GitCommitInfoV1Schema = z.strictObject({
  oid: z.string(),
  parents: z.array(z.string()),
  author_name: z.string(),
  author_email: z.string(),
  authored_at: z.string(),
  committed_at: z.string(),
  subject: z.string(),
  /** As recorded, with the line feed at its end. */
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

export function gitCommitInfoVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: pathInput.extend({ oids: z.array(z.string()).min(1).max(200) }),
      result: GitCommitInfoResultV1Schema,
    },
  ];
}
