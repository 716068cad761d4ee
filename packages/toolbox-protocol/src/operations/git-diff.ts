/*
 * Describes a comparison of two git revisions and reads its answer. The request names `to` and
 * perhaps `from`; the answer is parsed by a union that goes by `variant`, and
 * `GitDiffResultSchema` then renames the members for callers. Entries are built from the shared
 * change members, which `readChange` converts.
 */
import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import {
  changeMembers,
  GitChangeKindV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
  pathInput,
  pathspecs,
  readChange,
} from './git-shared';
import { count, nullableCount, type OperationVersion, variant } from './record-parts';

export const GitDiffEntryV1Schema = z.strictObject({ ...changeMembers, kind: GitChangeKindV1Schema });

export const GitDiffDiffV1Schema = variant('diff', {
  root: z.string(),
  to_oid: z.string(),
  entries: z.array(GitDiffEntryV1Schema),
  from_oid: nullableString,
  truncated_at: nullableCount,
});

export const GitDiffSideV1Schema = z.enum(['from', 'to']);
/**
 * `which` uses the names of the request's own members: a `from` that can't be resolved gives
 * `which: 'from'`.
 */
export const GitDiffUnknownRevV1Schema = variant('unknown_rev', { which: GitDiffSideV1Schema });

export const GitDiffResultV1Schema = z.discriminatedUnion('variant', [
  GitDiffDiffV1Schema,
  GitDiffUnknownRevV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

/**
 * Answers other than `diff` have no members to rename and pass through as parsed. `readChange`
 * does not return `kind`, so the mapping adds it; otherwise callers would lose it.
 */
export const GitDiffResultSchema = GitDiffResultV1Schema.transform((wire) => {
  if (wire.variant !== 'diff') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    /** Null when a first commit was compared with nothing. */
    fromOid: wire.from_oid,
    toOid: wire.to_oid,
    entries: wire.entries.map((entry) => ({ ...readChange(entry), kind: entry.kind })),
    /** After how many entries the list was cut. Null when it is complete. */
    truncatedAt: wire.truncated_at,
  };
});

export function gitDiffVersions(): OperationVersion[] {
  return [
    {
      version: 1,
      input: pathInput.extend({
        to: z.string(),
        /** The first parent of `to` when absent. */
        from: nullableString,
        patch_budget_bytes: count.default(262_144),
        paths: nullable(pathspecs),
      }),
      result: GitDiffResultV1Schema,
    },
  ];
}
