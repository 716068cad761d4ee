/*
 * Describes listing a folder in three versions. The first and the third give plain paths, while
 * version 2 gives entries with details, page by page. FsListResultSchema checks a version 2 answer
 * in its wire form and renames its fields to camelCase; a caller goes on by sending `nextCursor`
 * back as `cursor`. The third version keeps the input and the list of the first and changes only
 * the failures, so the last version is not the paged one.
 */
import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { FileTypeV1Schema, FsPathNotADirectoryV1Schema, FsPathNotFoundV1Schema } from './fs-shared';
import { count, countFromOne, nullableCount, type OperationVersion, variant } from './record-parts';

export const FsListEntriesV1Schema = variant('entries', {
  items: z.array(z.string()),
  /** After how many entries the list was cut. */
  truncated_at: nullableCount,
});
export const FsListNotFoundV1Schema = variant('not_found', {});
export const FsListNotADirectoryV1Schema = variant('not_a_directory', {});
export const FsListPermissionDeniedV1Schema = variant('permission_denied', {});

/**
 * A link is told by `is_symlink`: `file_type` refuses "symlink" and can be null. JavaScript
 * numbers near 1.76e18 are 256 apart, so an `mtime_ns` of that size is no finer than that.
 */
export const FsListEntryV2Schema = z.strictObject({
  /** Relative to the working directory, or absolute when the listed folder lies outside it. */
  path: z.string(),
  is_symlink: z.boolean(),
  file_type: nullable(FileTypeV1Schema),
  mtime_ns: nullableCount,
  size_bytes: nullableCount,
});
export const FsListEntriesV2Schema = variant('entries', {
  entries: z.array(FsListEntryV2Schema),
  next_cursor: nullableString,
});
export const FsListNotFoundV2Schema = variant('not_found', {});
export const FsListNotADirectoryV2Schema = variant('not_a_directory', {});
export const FsListPermissionDeniedV2Schema = variant('permission_denied', {});

export const FsListResultV2Schema = z.discriminatedUnion('variant', [
  FsListEntriesV2Schema,
  FsListNotFoundV2Schema,
  FsListNotADirectoryV2Schema,
  FsListPermissionDeniedV2Schema,
]);

export const FsListResultSchema = FsListResultV2Schema.transform((wire) => {
  // The failures of version 2 have no field but `variant`, so they can pass as they are.
  if (wire.variant !== 'entries') return wire;
  return {
    variant: wire.variant,
    entries: wire.entries.map((entry) => ({
      path: entry.path,
      /** Null for a link that leads nowhere. */
      fileType: entry.file_type,
      isSymlink: entry.is_symlink,
      sizeBytes: entry.size_bytes,
      mtimeNs: entry.mtime_ns,
    })),
    /** Null on the last page. */
    nextCursor: wire.next_cursor,
  };
});

export const FsListPermissionDeniedV3Schema = variant('permission_denied', { path: z.string() });

export function fsListVersions(): OperationVersion[] {
  // Strict, so the first and third versions refuse a `cursor`. `{ path: '.' }` parses as a
  // recursive listing of up to 10000 entries.
  const plainInput = z.strictObject({
    path: z.string(),
    max_entries: count.default(10_000),
    /** Matched against names. */
    pattern: nullableString,
    recursive: z.boolean().default(true),
    respect_gitignore: z.boolean().default(true),
  });
  // Version 2 replaces the `max_entries` of the plain input: 0 is taken by the other two but
  // refused there, since a page without entries would give no path to go on from.
  return [
    {
      input: plainInput,
      result: z.discriminatedUnion('variant', [
        FsListEntriesV1Schema,
        FsListNotFoundV1Schema,
        FsListNotADirectoryV1Schema,
        FsListPermissionDeniedV1Schema,
      ]),
    },
    {
      version: 2,
      input: plainInput.extend({
        /** The path after which to go on; it need not exist any more. */
        cursor: nullableString,
        include_hidden: z.boolean().default(false),
        max_entries: countFromOne.default(10_000),
      }),
      result: FsListResultV2Schema,
    },
    {
      input: plainInput,
      result: z.discriminatedUnion('variant', [
        FsListEntriesV1Schema,
        FsPathNotFoundV1Schema,
        FsPathNotADirectoryV1Schema,
        FsListPermissionDeniedV3Schema,
      ]),
    },
  ];
}
