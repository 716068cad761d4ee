/*
 * Describes replacing text in a file: the strict input and the answers, told apart by `variant`,
 * of a single version. An answer either reports the replacements or gives the reason why there are
 * none.
 */
import { z } from '@vorn/gateway-api/z';
import { nullableReadToken } from './fs-shared';
import { countFromOne, type OperationVersion, variant } from './record-parts';

/**
 * `replacements` refuses 0, so this variant cannot stand for an edit that found nothing; that is
 * "no_match".
 */
export const FsEditReplacedV1Schema = variant('replaced', {
  /** Absolute. */
  path: z.string(),
  /** The line of the first replacement. */
  start_line: countFromOne,
  replacements: countFromOne,
  read_token: nullableReadToken,
});
export const FsEditNoMatchV2Schema = variant('no_match', { path: z.string() });
/**
 * A single match is not ambiguous, so a `count` of 1 is refused. Three matches without
 * `replace_all` fit as a `count` of 3.
 */
export const FsEditMultipleMatchesV2Schema = variant('multiple_matches', {
  count: z.number().min(2),
  path: z.string(),
});
export const FsEditStaleReadV1Schema = variant('stale_read', { current_token: nullableReadToken });
export const FsEditNotFoundV2Schema = variant('not_found', { path: z.string() });

export function fsEditVersions(): OperationVersion[] {
  return [
    {
      input: z.strictObject({
        path: z.string(),
        old_string: z.string(),
        new_string: z.string(),
        expected_read_token: nullableReadToken,
        /** Otherwise the text must occur exactly once. */
        replace_all: z.boolean().default(false),
      }),
      result: z.discriminatedUnion('variant', [
        FsEditReplacedV1Schema,
        FsEditNoMatchV2Schema,
        FsEditMultipleMatchesV2Schema,
        FsEditStaleReadV1Schema,
        FsEditNotFoundV2Schema,
      ]),
    },
  ];
}
