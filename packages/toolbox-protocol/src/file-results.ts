/*
 * Turns the wire schemas of the file operations into the shapes that the client works with.
 * Parsing checks the wire form first, and then a transform renames snake_case fields to camelCase
 * for the variants that carry them. The remaining variants pass through as they came, so callers
 * tell all outcomes apart by `variant`. Fields are copied by name: one that is added to a wire
 * schema doesn't reach the client from a rebuilt variant until it is added here as well.
 */
import type { z } from '@vorn/gateway-api/z';
import { FsDeleteResultV1Schema } from './operations/fs-delete';
import { FsListResultV2Schema } from './operations/fs-list';
import { FsMkdirResultV1Schema } from './operations/fs-mkdir';
import { FsReadResultV3Schema } from './operations/fs-read';
import { FsRenameResultV1Schema } from './operations/fs-rename';
import { FsSearchResultV1Schema } from './operations/fs-search';
import { FsStatResultV3Schema } from './operations/fs-stat';
import { FsWriteResultV1Schema } from './operations/fs-write';

// What a device answers about its files, as the client holds it.

export const FsListResultSchema = FsListResultV2Schema.transform((wire) => {
  // Returning early also narrows the type, so that `entries` can be read below.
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
/**
 * Inferred from the output of the transform, so it has the client's names and follows changes made
 * above.
 */
export type FsListResult = z.infer<typeof FsListResultSchema>;

/**
 * A search has no cursor to go on from, unlike a list: `truncated` only tells that there was more.
 */
export const FsSearchResultSchema = FsSearchResultV1Schema.transform((wire) => {
  if (wire.variant !== 'entries') return wire;
  return {
    variant: wire.variant,
    entries: wire.entries.map(({ path, file_type }) => ({ path, fileType: file_type })),
    truncated: wire.truncated,
  };
});

export const FsReadResultSchema = FsReadResultV3Schema.transform((wire) => {
  switch (wire.variant) {
    case 'text':
      return {
        variant: wire.variant,
        path: wire.path,
        content: wire.content,
        lines: wire.lines,
        /** Null for a window that was asked for by its bytes. */
        startLine: wire.start_line,
        startByte: wire.start_byte,
        lineTruncated: wire.line_truncated,
        /** The cap in force, when it kept something back. */
        byteCappedAt: wire.byte_capped_at,
        /** Where to go on; null when this is the rest of the file. */
        nextByteOffset: wire.next_byte_offset,
        readToken: wire.read_token,
      };
    // Has no start position and no `nextByteOffset`, so check the variant before paging on.
    case 'tail':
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
    // Carries no content: the caller must still hold the text that belongs to the token it sent.
    case 'unchanged':
      return { variant: wire.variant, path: wire.path, readToken: wire.read_token };
    // A variant added to the wire schema would land here too and keep its wire names.
    default:
      return wire;
  }
});
export type FsReadResult = z.infer<typeof FsReadResultSchema>;

export const FsStatResultSchema = FsStatResultV3Schema.transform((wire) => {
  // The other variants have no token or size, so callers must narrow by `variant` before they read
  // those.
  if (wire.variant !== 'stat') return wire;
  return {
    variant: wire.variant,
    /** Absolute. */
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

export const FsWriteResultSchema = FsWriteResultV1Schema.transform((wire) => {
  // Nothing was written in this case. The token is that of the file as it is now, not the one the
  // caller sent.
  if (wire.variant === 'stale_read') return { variant: wire.variant, currentToken: wire.current_token };
  return {
    variant: wire.variant,
    path: wire.path,
    bytes: wire.bytes,
    lines: wire.lines,
    /** Of the file as written. */
    readToken: wire.read_token,
  };
});

/**
 * A successful deletion gives no token, since no file is left to compare with. The token comes
 * only with "stale_read", where the file is still there.
 */
export const FsDeleteResultSchema = FsDeleteResultV1Schema.transform((wire) => {
  switch (wire.variant) {
    case 'deleted':
      return { variant: wire.variant, path: wire.path, wasDir: wire.was_dir };
    case 'stale_read':
      return { variant: wire.variant, currentToken: wire.current_token };
    default:
      return wire;
  }
});

/**
 * Used as it is on the wire, without renaming. The alias gives callers the same kind of name as
 * for the other operations, with no version in it.
 */
export const FsMkdirResultSchema = FsMkdirResultV1Schema;

export const FsRenameResultSchema = FsRenameResultV1Schema;
