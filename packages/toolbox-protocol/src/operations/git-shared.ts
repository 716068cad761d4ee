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

/** A folder inside the repository. */
export const pathInput = z.strictObject({ path: z.string() });

/** Literal paths from the repository's top; they become arguments of a command, which has room for so many. */
export const pathspecs = z.array(z.string()).max(512);
