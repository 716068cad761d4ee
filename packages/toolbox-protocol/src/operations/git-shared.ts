import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { nullableCount, variant } from './record-parts';

export const GitNotARepoV1Schema = variant('not_a_repo', {});
export const GitUnavailableV1Schema = variant('git_unavailable', {});

export const GitChangeKindV1Schema = z.enum([
  'modified',
  'type_changed',
  'added',
  'deleted',
  'renamed',
  'copied',
  'unmerged',
  'untracked',
]);
export type GitChangeKind = z.infer<typeof GitChangeKindV1Schema>;

export const GitInProgressV1Schema = z.enum(['merge', 'rebase', 'cherry_pick', 'revert', 'bisect']);

export const GitUpstreamV1Schema = z.strictObject({ name: z.string(), ahead: nullableCount, behind: nullableCount });

/** The members of each commit in an answer. `commitOf` converts them. */
export const commitMembers = {
  oid: z.string(),
  parents: z.array(z.string()),
  author_name: z.string(),
  author_email: z.string(),
  authored_at: z.string(),
  committed_at: z.string(),
  subject: z.string(),
};
type WireCommit = z.infer<z.ZodObject<typeof commitMembers>>;

export const commitOf = (wire: WireCommit) => ({
  oid: wire.oid,
  parents: wire.parents,
  authorName: wire.author_name,
  authorEmail: wire.author_email,
  /** The time, with the offset from UTC that the commit recorded. */
  authoredAt: wire.authored_at,
  committedAt: wire.committed_at,
  subject: wire.subject,
});

/** The members that describe HEAD. `headOf` converts them. */
export const headMembers = {
  branch: nullableString,
  head_oid: nullableString,
  in_progress: nullable(GitInProgressV1Schema),
  upstream: nullable(GitUpstreamV1Schema),
};
type WireHead = z.infer<z.ZodObject<typeof headMembers>>;

export const headOf = (wire: WireHead) => ({
  /** Null while HEAD is detached. */
  branch: wire.branch,
  /** Null before the first commit. */
  headOid: wire.head_oid,
  inProgress: wire.in_progress,
  upstream: wire.upstream,
});

/** The members of each changed file in an answer. `readChange` converts them. */
export const changeMembers = {
  path: z.string(),
  binary: z.boolean(),
  patch_omitted: z.boolean(),
  additions: nullableCount,
  deletions: nullableCount,
  orig_path: nullableString,
  patch: nullableString,
};
type WireChange = z.infer<z.ZodObject<typeof changeMembers>>;

export const readChange = (wire: WireChange) => ({
  /** The path from the repository's top. After a rename, this is the new one. */
  path: wire.path,
  /** Where a renamed or copied file comes from. */
  origPath: wire.orig_path,
  additions: wire.additions,
  deletions: wire.deletions,
  binary: wire.binary,
  patch: wire.patch,
  /** The patch was too large for this answer. Ask again with this file in `paths`. */
  patchOmitted: wire.patch_omitted,
});

/** A folder inside the repository. */
export const pathInput = z.strictObject({ path: z.string() });

/** Literal paths from the repository's top. They become arguments of a command, which takes only a limited number. */
export const pathspecs = z.array(z.string()).max(512);
