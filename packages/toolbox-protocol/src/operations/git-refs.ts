import { nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

export const GitRefsKindV1Schema = z.enum(['local_branch', 'remote_branch', 'tag']);
export const GitRefsEntryV1Schema = z.strictObject({
  name: z.string(),
  kind: GitRefsKindV1Schema,
  oid: z.string(),
  /** The date of the commit, or of an annotated tag. The newest ref comes first. */
  committed_at: z.string(),
});

export const GitRefsRefsV1Schema = variant('refs', {
  root: z.string(),
  refs: z.array(GitRefsEntryV1Schema),
  truncated: z.boolean(),
  /** The checked-out branch, even before its first commit. Null while HEAD is detached. */
  head_branch: nullableString,
});

export function gitRefsVersions(): OperationVersion[] {
  return [
    {
      input: pathInput.extend({ limit: z.number().min(1).max(1000).default(500) }),
      result: z.discriminatedUnion('variant', [GitRefsRefsV1Schema, GitNotARepoV1Schema, GitUnavailableV1Schema]),
    },
  ];
}
