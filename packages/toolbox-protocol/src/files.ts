import { DEVICE_READ_RETRY } from '@vorn/gateway-api/retry';
import { callDevice } from './dispatch';
import { FsDeleteResultSchema } from './operations/fs-delete';
import { FsListResultSchema } from './operations/fs-list';
import { FsMkdirResultSchema } from './operations/fs-mkdir';
import { FsReadResultSchema } from './operations/fs-read';
import { FsRenameResultSchema } from './operations/fs-rename';
import { FsSearchResultSchema } from './operations/fs-search';
import { FsStatResultSchema } from './operations/fs-stat';
import { FsWriteResultSchema } from './operations/fs-write';

// Files on any of the user's devices. The toolbox has defaults for what an input leaves out. Without a device id, reads
// go to this machine. Changes are sent only once: if one fails on the way, nobody knows whether it was made.

/** Null stands for this machine. */
type Device = string | null;

interface FsListInput {
  path: string;
  /** Matched against the names of files and folders alike. */
  pattern?: string;
  /** Whether the contents of subfolders are listed, too. True by default. */
  recursive?: boolean;
  respectGitignore?: boolean;
  includeHidden?: boolean;
  maxEntries?: number;
  /** The `nextCursor` of the page before. */
  cursor?: string;
}

export function fsList(deviceId: Device, input: FsListInput, signal?: AbortSignal) {
  const { path, pattern, recursive, respectGitignore, includeHidden, maxEntries, cursor } = input;
  return callDevice(
    deviceId,
    {
      operation: 'fs.list',
      version: 2,
      input: {
        path,
        pattern,
        recursive,
        respect_gitignore: respectGitignore,
        include_hidden: includeHidden,
        max_entries: maxEntries,
        cursor,
      },
      retry: DEVICE_READ_RETRY,
      signal,
    },
    FsListResultSchema,
  );
}

interface FsSearchInput {
  path: string;
  /** Matched against the names of files and folders alike. */
  pattern: string;
  /** The search ends after this many matches. */
  maxEntries: number;
  respectGitignore?: boolean;
  includeHidden?: boolean;
  /** Names of files and folders that the search skips. */
  prune?: string[];
}

export function fsSearch(deviceId: Device, input: FsSearchInput, signal?: AbortSignal) {
  const { path, pattern, maxEntries, respectGitignore, includeHidden, prune } = input;
  return callDevice(
    deviceId,
    {
      operation: 'fs.search',
      version: 1,
      input: {
        path,
        pattern,
        respect_gitignore: respectGitignore,
        include_hidden: includeHidden,
        prune,
        max_entries: maxEntries,
      },
      retry: DEVICE_READ_RETRY,
      signal,
    },
    FsSearchResultSchema,
  );
}

interface FsReadInput {
  path: string;
  /** Counts from 1. A negative number counts from the end and gives a "tail". Not together with `byteOffset`. */
  lineOffset?: number;
  byteOffset?: number;
  maxLines?: number;
  /** The token of an earlier read. If the file hasn't changed since, the result is "unchanged" and has no content. */
  knownReadToken?: string;
}

export function fsRead(deviceId: Device, { path, lineOffset, byteOffset, maxLines, knownReadToken }: FsReadInput) {
  return callDevice(
    deviceId,
    {
      operation: 'fs.read',
      version: 3,
      input: {
        path,
        line_offset: lineOffset,
        byte_offset: byteOffset,
        max_lines: maxLines,
        known_read_token: knownReadToken,
      },
      retry: DEVICE_READ_RETRY,
    },
    FsReadResultSchema,
  );
}

/** `sniff` opens the file to see whether it holds text. */
export function fsStat(deviceId: Device, { path, sniff }: { path: string; sniff?: boolean }) {
  return callDevice(
    deviceId,
    { operation: 'fs.stat', version: 3, input: { path, sniff }, retry: DEVICE_READ_RETRY },
    FsStatResultSchema,
  );
}

interface FsWriteInput {
  path: string;
  content: string;
  append?: boolean;
  /** The token of the text that this one replaces. If the file has changed since, it is not written: "stale_read". */
  expectedReadToken?: string;
  /** Whether an existing file may be replaced without a token. */
  overwriteUnread?: boolean;
}

export function fsWrite(deviceId: Device, input: FsWriteInput) {
  const { path, content, append, expectedReadToken, overwriteUnread } = input;
  return callDevice(
    deviceId,
    {
      operation: 'fs.write',
      version: 1,
      input: {
        path,
        content,
        append,
        expected_read_token: expectedReadToken,
        overwrite_unread: overwriteUnread,
      },
    },
    FsWriteResultSchema,
  );
}

/** A folder that holds something needs `recursive`. */
export function fsDelete(deviceId: Device, { path, recursive }: { path: string; recursive?: boolean }) {
  return callDevice(deviceId, { operation: 'fs.delete', version: 1, input: { path, recursive } }, FsDeleteResultSchema);
}

export function fsMkdir(deviceId: Device, { path }: { path: string }) {
  return callDevice(deviceId, { operation: 'fs.mkdir', version: 1, input: { path } }, FsMkdirResultSchema);
}

/** `destination` is the new path itself, not its folder. Nothing may exist there yet. */
export function fsRename(deviceId: Device, { source, destination }: { source: string; destination: string }) {
  return callDevice(
    deviceId,
    { operation: 'fs.rename', version: 1, input: { source, destination } },
    FsRenameResultSchema,
  );
}
