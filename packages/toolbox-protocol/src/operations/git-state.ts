/*
 * Describes a summary of a repository, HEAD and three counts of changes without the files
 * themselves, and converts it for callers.
 */
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, headMembers, headOf, pathInput } from './git-shared';
import { count, type OperationVersion, variant } from './record-parts';

export const GitStateStateV1Schema = variant('state', {
  /** Absolute, as in every git answer. */
  root: z.string(),
  staged_count: count,
  unstaged_count: count,
  untracked_count: count,
  ...headMembers,
});

export const GitStateResultV1Schema = z.discriminatedUnion('variant', [
  GitStateStateV1Schema,
  GitNotARepoV1Schema,
  GitUnavailableV1Schema,
]);

/**
 * `headOf` is given the whole record but returns just its own four members, so the counts are
 * copied here by hand. A count added to the schema alone would parse and then be lost.
 */
export const GitStateResultSchema = GitStateResultV1Schema.transform((wire) => {
  if (wire.variant !== 'state') return wire;
  return {
    variant: wire.variant,
    root: wire.root,
    ...headOf(wire),
    stagedCount: wire.staged_count,
    unstagedCount: wire.unstaged_count,
    untrackedCount: wire.untracked_count,
  };
});

export function gitStateVersions(): OperationVersion[] {
  return [{ version: 1, input: pathInput, result: GitStateResultV1Schema }];
}
