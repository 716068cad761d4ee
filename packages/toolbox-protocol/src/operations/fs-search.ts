/*
 * Describes a search for files and folders by name, in a single version. FsSearchResultSchema
 * checks the wire form of an answer and then renames the fields of its entries for callers. An
 * answer has no cursor: `truncated` only tells that there was more, so a caller that needs the
 * rest must search again with other input.
 */
import { nullable } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { FileTypeV1Schema, FsPathNotADirectoryV1Schema, FsPathNotFoundV1Schema } from './fs-shared';
import { countFromOne, type OperationVersion, variant } from './record-parts';

export const FsSearchEntryV1Schema = z.strictObject({ path: z.string(), file_type: nullable(FileTypeV1Schema) });
export const FsSearchEntriesV1Schema = variant('entries', {
  entries: z.array(FsSearchEntryV1Schema),
  truncated: z.boolean(),
});
export const FsSearchPermissionDeniedV1Schema = variant('permission_denied', { path: z.string() });

export const FsSearchResultV1Schema = z.discriminatedUnion('variant', [
  FsSearchEntriesV1Schema,
  FsPathNotFoundV1Schema,
  FsPathNotADirectoryV1Schema,
  FsSearchPermissionDeniedV1Schema,
]);

export const FsSearchResultSchema = FsSearchResultV1Schema.transform((wire) => {
  // The failures pass unchanged, since `path` has the same name on both sides.
  if (wire.variant !== 'entries') return wire;
  return {
    variant: wire.variant,
    entries: wire.entries.map(({ path, file_type }) => ({ path, fileType: file_type })),
    truncated: wire.truncated,
  };
});

export function fsSearchVersions(): OperationVersion[] {
  // `max_entries` has no default, unlike in `fs.list`, so `{ path: '.', pattern: '*' }` is refused
  // until a limit of at least 1 is added.
  return [
    {
      version: 1,
      input: z.strictObject({
        path: z.string(),
        /** Matched against names. */
        pattern: z.string(),
        /** The search ends after this many matches. */
        max_entries: countFromOne,
        include_hidden: z.boolean().default(false),
        /** Names of files and folders that the search skips. */
        prune: z.array(z.string()).default([]),
        respect_gitignore: z.boolean().default(true),
      }),
      result: FsSearchResultV1Schema,
    },
  ];
}
