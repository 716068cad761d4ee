/*
 * Describes reading a file, with answers for text, a tail, a binary file, unchanged content and a
 * path that cannot be read. Both versions share one strict input. The result of the first entry,
 * marked version 3, is also the base of FsReadResultSchema, which checks the wire form and then
 * renames the fields for callers. The second entry differs only in its "not_found" and
 * "not_a_file" answers, which name the path.
 */
import { nullable, nullableString } from '@vorn/gateway-api/wire';
import { z } from '@vorn/gateway-api/z';
import { FsPathNotFoundV1Schema, nullableReadToken, ReadTokenSchema } from './fs-shared';
import { count, countFromOne, nullableCount, type OperationVersion, variant } from './record-parts';

export const FsReadTextV3Schema = variant('text', {
  path: z.string(),
  content: z.string(),
  lines: count,
  start_byte: count,
  line_truncated: z.boolean(),
  byte_capped_at: nullableCount,
  next_byte_offset: nullableCount,
  read_token: nullableReadToken,
  start_line: nullable(countFromOne),
});
/**
 * Has neither `start_line` nor `line_truncated`, so code that handles text and tails must check
 * `variant` before it uses them.
 */
export const FsReadTailV3Schema = variant('tail', {
  path: z.string(),
  content: z.string(),
  lines: count,
  start_byte: count,
  byte_capped_at: nullableCount,
  next_byte_offset: nullableCount,
  read_token: nullableReadToken,
});
export const FsReadBinaryV3Schema = variant('binary', {
  path: z.string(),
  size_bytes: count,
  mime_guess: nullableString,
  mtime_ns: nullableCount,
  read_token: nullableReadToken,
});
/**
 * The token is required here, unlike in the variants with content. No content comes with it, so
 * the caller must still hold what it read under that token.
 */
export const FsReadUnchangedV1Schema = variant('unchanged', { path: z.string(), read_token: ReadTokenSchema });
export const FsReadNotFoundV1Schema = variant('not_found', {});
export const FsReadNotAFileV1Schema = variant('not_a_file', {});

export const FsReadResultV3Schema = z.discriminatedUnion('variant', [
  FsReadTextV3Schema,
  FsReadTailV3Schema,
  FsReadBinaryV3Schema,
  FsReadUnchangedV1Schema,
  FsReadNotFoundV1Schema,
  FsReadNotAFileV1Schema,
]);

/**
 * Each named case lists its fields by hand, so a field added to its wire schema stays hidden from
 * callers until it is added here.
 */
export const FsReadResultSchema = FsReadResultV3Schema.transform((wire) => {
  switch (wire.variant) {
    case 'text':
      return {
        variant: wire.variant,
        path: wire.path,
        content: wire.content,
        lines: wire.lines,
        /** Null when the text was asked for by its byte offset. */
        startLine: wire.start_line,
        startByte: wire.start_byte,
        lineTruncated: wire.line_truncated,
        /** The limit in bytes, if it has cut the text. */
        byteCappedAt: wire.byte_capped_at,
        /** Where the next read continues. Null at the end of the file. */
        nextByteOffset: wire.next_byte_offset,
        readToken: wire.read_token,
      };
    case 'tail':
      // `start_byte` and `next_byte_offset` are checked on the wire but not passed on, so a caller
      // gets no offset from which to continue a tail.
      return {
        variant: wire.variant,
        path: wire.path,
        content: wire.content,
        lines: wire.lines,
        byteCappedAt: wire.byte_capped_at,
        readToken: wire.read_token,
      };
    case 'binary':
      return {
        variant: wire.variant,
        path: wire.path,
        sizeBytes: wire.size_bytes,
        mtimeNs: wire.mtime_ns,
        mimeGuess: wire.mime_guess,
        readToken: wire.read_token,
      };
    case 'unchanged':
      return { variant: wire.variant, path: wire.path, readToken: wire.read_token };
    default:
      // "not_found" and "not_a_file" have no fields to rename in version 3.
      return wire;
  }
});
/**
 * The camelCase form, because z.infer gives the type that a schema has after its transform.
 */
export type FsReadResult = z.infer<typeof FsReadResultSchema>;

export const FsReadNotAFileV2Schema = variant('not_a_file', { path: z.string() });

export function fsReadVersions(): OperationVersion[] {
  const input = z.strictObject({
    path: z.string(),
    byte_offset: nullableCount,
    /** Reads a file as text even if it looks binary. */
    force_text: z.boolean().default(false),
    known_read_token: nullableReadToken,
    /** Counts from 1. A negative number counts from the end. */
    line_offset: nullable(z.number()),
    max_bytes: nullable(countFromOne),
    max_lines: nullableCount,
  });
  // `{ variant: 'not_found' }` fits the first entry alone; with `path: '/a'` it fits the second
  // alone. The `version` of 3 is not a position in this array.
  return [
    { version: 3, input, result: FsReadResultV3Schema },
    {
      input,
      result: z.discriminatedUnion('variant', [
        FsReadTextV3Schema,
        FsReadTailV3Schema,
        FsReadBinaryV3Schema,
        FsReadUnchangedV1Schema,
        FsPathNotFoundV1Schema,
        FsReadNotAFileV2Schema,
      ]),
    },
  ];
}
