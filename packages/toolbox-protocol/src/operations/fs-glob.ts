/*
 * Describes finding paths by a pattern, in two versions with the same strict input and the same
 * "matches" answer. They differ in the answers for a folder that is missing or is no folder, where
 * the second version uses the schemas shared with other operations.
 */
import { nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { FsPathNotADirectoryV1Schema, FsPathNotFoundV1Schema } from './fs-shared';
import { countFromOne, nullableCount, type OperationVersion, variant } from './record-parts';

export const FsGlobMatchesV1Schema = variant('matches', {
  items: z.array(z.string()),
  /** After how many matches the list was cut. */
  truncated_at: nullableCount,
});
export const FsGlobNotFoundV1Schema = variant('not_found', {});
export const FsGlobNotADirectoryV1Schema = variant('not_a_directory', {});

export function fsGlobVersions(): OperationVersion[] {
  // `{ pattern: '*' }` parses with a `max_matches` of 10000, and a limit of 0 is refused. Both
  // versions hold this one object, so a change here changes both.
  const input = z.strictObject({
    /** Matched against whole paths. */
    pattern: z.string(),
    max_matches: countFromOne.default(10_000),
    /** The working directory when absent. */
    path: nullableString,
  });
  return [
    {
      input,
      result: z.discriminatedUnion('variant', [
        FsGlobMatchesV1Schema,
        FsGlobNotFoundV1Schema,
        FsGlobNotADirectoryV1Schema,
      ]),
    },
    {
      input,
      result: z.discriminatedUnion('variant', [
        FsGlobMatchesV1Schema,
        FsPathNotFoundV1Schema,
        FsPathNotADirectoryV1Schema,
      ]),
    },
  ];
}
