/*
 * Checks what a device answers when asked about one path, and turns the version 3 answer into the
 * camelCase record that callers use. `fsStatVersions` pairs the inputs with their answers.
 * `FsStatResultSchema` parses with the version 3 union first and renames afterwards, so its
 * callback sees checked data.
 */
import { nullable } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { ContentSniffV1Schema, FileTypeV1Schema, nullableReadToken } from './fs-shared';
import { count, nullableCount, type OperationVersion, variant } from './record-parts';

export const FsStatStatV1Schema = variant('stat', {
  path: z.string(),
  file_type: FileTypeV1Schema,
  is_symlink: z.boolean(),
  size_bytes: count,
  mtime_ns: nullableCount,
  read_token: nullableReadToken,
});
export const FsStatNotFoundV1Schema = variant('not_found', {});

/**
 * Extending keeps the record closed: an answer with `sniff` passes here but fails against the
 * version 1 record. A member added to that base would change this record too.
 */
export const FsStatStatV3Schema = FsStatStatV1Schema.extend({ sniff: nullable(ContentSniffV1Schema) });

export const FsStatResultV3Schema = z.discriminatedUnion('variant', [FsStatStatV3Schema, FsStatNotFoundV1Schema]);

export const FsStatResultSchema = FsStatResultV3Schema.transform((wire) => {
  if (wire.variant !== 'stat') return wire;
  return {
    variant: wire.variant,
    /** Absolute, where links lead. */
    path: wire.path,
    fileType: wire.file_type,
    isSymlink: wire.is_symlink,
    sizeBytes: wire.size_bytes,
    mtimeNs: wire.mtime_ns,
    readToken: wire.read_token,
    /** Only when it was asked for and the file could be opened. */
    sniff: wire.sniff && { kind: wire.sniff.kind, mimeGuess: wire.sniff.mime_guess },
  };
});

export const FsStatNotFoundV2Schema = variant('not_found', { path: z.string() });

/**
 * The list is not in numerical order. The last entry is the one whose `not_found` carries a path;
 * version 3 uses the empty one.
 */
export function fsStatVersions(): OperationVersion[] {
  const pathOnly = z.strictObject({ path: z.string() });
  return [
    { input: pathOnly, result: z.discriminatedUnion('variant', [FsStatStatV1Schema, FsStatNotFoundV1Schema]) },
    { version: 3, input: pathOnly.extend({ sniff: z.boolean().default(false) }), result: FsStatResultV3Schema },
    { input: pathOnly, result: z.discriminatedUnion('variant', [FsStatStatV1Schema, FsStatNotFoundV2Schema]) },
  ];
}
