/*
 * Describes the request to fetch from a git remote and its five possible answers, told apart by
 * `variant`.
 */
import { nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { GitNotARepoV1Schema, GitUnavailableV1Schema, pathInput } from './git-shared';
import { type OperationVersion, variant } from './record-parts';

export const GitFetchFetchedV1Schema = variant('fetched', { root: z.string(), remote: z.string() });
/**
 * A failed fetch is a regular answer with an exit code and error text, not a parse failure. The
 * code has no lower bound, so a negative one passes.
 */
export const GitFetchFetchFailedV1Schema = variant('fetch_failed', {
  root: z.string(),
  remote: z.string(),
  exit_code: z.number(),
  stderr: z.string(),
});
export const GitFetchNoRemoteV1Schema = variant('no_remote', { root: z.string() });

/**
 * `extend` makes a new closed record and leaves the shared `pathInput` as it was.
 */
export function gitFetchVersions(): OperationVersion[] {
  return [
    {
      input: pathInput.extend({
        prune: z.boolean().default(false),
        /** By default, the branch's remote, or "origin" if it has none. */
        remote: nullableString,
      }),
      result: z.discriminatedUnion('variant', [
        GitFetchFetchedV1Schema,
        GitFetchFetchFailedV1Schema,
        GitFetchNoRemoteV1Schema,
        GitNotARepoV1Schema,
        GitUnavailableV1Schema,
      ]),
    },
  ];
}
