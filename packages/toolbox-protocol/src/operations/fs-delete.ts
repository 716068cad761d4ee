/*
 * Describes deleting a file or folder: the strict input, the possible answers and the form in
 * which callers get them. FsDeleteResultSchema checks a version 1 answer in its wire form and then
 * renames its fields to camelCase, while the catalogue gets the wire schemas themselves. The later
 * version shares the input but names the path in its "not_empty" and "not_found" answers.
 */
import { z } from '@vorn/gateway-api/z';
import { FsPathNotFoundV1Schema, nullableReadToken } from './fs-shared';
import { type OperationVersion, variant } from './record-parts';

export const FsDeleteDeletedV1Schema = variant('deleted', {
  /** Absolute. */
  path: z.string(),
  was_dir: z.boolean(),
});
export const FsDeleteStaleReadV1Schema = variant('stale_read', { current_token: nullableReadToken });
export const FsDeleteNotEmptyV1Schema = variant('not_empty', {});
export const FsDeleteNotFoundV1Schema = variant('not_found', {});

export const FsDeleteResultV1Schema = z.discriminatedUnion('variant', [
  FsDeleteDeletedV1Schema,
  FsDeleteStaleReadV1Schema,
  FsDeleteNotEmptyV1Schema,
  FsDeleteNotFoundV1Schema,
]);

/**
 * Fields are copied one by one, so a new field of "deleted" or "stale_read" reaches callers only
 * when it is added here too.
 */
export const FsDeleteResultSchema = FsDeleteResultV1Schema.transform((wire) => {
  switch (wire.variant) {
    case 'deleted':
      return { variant: wire.variant, path: wire.path, wasDir: wire.was_dir };
    case 'stale_read':
      return { variant: wire.variant, currentToken: wire.current_token };
    // "not_empty" and "not_found" have no fields to rename in version 1.
    default:
      return wire;
  }
});

export const FsDeleteNotEmptyV2Schema = variant('not_empty', { path: z.string() });

export function fsDeleteVersions(): OperationVersion[] {
  const input = z.strictObject({
    path: z.string(),
    expected_read_token: nullableReadToken,
    /** Whether a folder is deleted with everything in it. */
    recursive: z.boolean().default(false),
  });
  return [
    { version: 1, input, result: FsDeleteResultV1Schema },
    {
      input,
      result: z.discriminatedUnion('variant', [
        FsDeleteDeletedV1Schema,
        FsDeleteStaleReadV1Schema,
        FsDeleteNotEmptyV2Schema,
        FsPathNotFoundV1Schema,
      ]),
    },
  ];
}
