/*
 * Reads, lists, describes and searches files through calls to a device, where null stands for this
 * machine. A read is steered first by the path's extension and then by what the device reports:
 * text comes in windows, pictures and PDFs within the limit as raw bytes, and other binary files
 * as facts only. The token of one read comes back as `ifNoneMatch` in the next, which lets an
 * unchanged file be answered without its content. Errors thrown on the way all end in
 * `deviceFailure`, and definite refusals in `unavailable`.
 */
import {
  isBrowserRenderableImagePath,
  isPdfMime,
  isRasterImageMime,
  lowercaseExtension,
  MAX_PDF_PREVIEW_BYTES,
} from '@vorn/gateway-api/mime-types';
import { fsList, fsRead, fsStat } from '@vorn/toolbox-protocol/files';
import { fsFetchRaw } from '@vorn/toolbox-protocol/raw-file';
import { watchLocalPath } from '../../devices/local-watch';
import { READ_WINDOW_LINES } from '../editing/edit-obstacle';
import type { ListOutcome, ReadOutcome, StatOutcome } from '../outcomes';
import type { FileRef } from '../resource-ref';
import { deviceFailure, unavailable } from './device-answers';
import { searchDevice } from './device-search';
import type { ReadOptions, ResourceProvider } from './provider';

/** How many entries of a folder are listed at a time. */
const LIST_PAGE_ENTRIES = 1000;

/** Files and folders of any device. */
export const deviceProvider: ResourceProvider<FileRef> = {
  read: (ref, options = {}) => readFile(ref, options).catch(deviceFailure),
  list: (ref, options = {}) => listFolder(ref, options).catch(deviceFailure),
  stat: (ref) => statFile(ref).catch(deviceFailure),
  search: (ref, query, options) => searchDevice(ref, query, options).catch(deviceFailure),
};

/** Files and folders of this machine, which can also be watched. */
export const localDeviceProvider: ResourceProvider<FileRef> = {
  ...deviceProvider,
  // The watcher gets a path and no device, so this provider must only serve references whose
  // device is null.
  watch: ({ path }, onChange) => watchLocalPath(path, onChange),
};

async function readFile(ref: FileRef, { ifNoneMatch, byteOffset }: ReadOptions): Promise<ReadOutcome> {
  const { device, path } = ref;
  // Deciding by name saves a first call for pictures. It also matters for an SVG, whose source
  // would otherwise end in the text case.
  if (isBrowserRenderableImagePath(path)) return readRaw(ref, ifNoneMatch);
  const result = await fsRead(device, { path, byteOffset, maxLines: READ_WINDOW_LINES, knownReadToken: ifNoneMatch });
  switch (result.variant) {
    case 'text': {
      const { content, lines, startByte, byteCappedAt, lineTruncated, readToken: token } = result;
      const next = result.nextByteOffset;
      // A single line is longer than the device's limit. What follows the cut doesn't begin a new line.
      const isCutInLine = byteCappedAt !== null && lines <= 1 && next !== null && next - startByte >= byteCappedAt;
      // With a cap of 1000 and a start at byte 4000, a single line with its next offset at 5000
      // gives 1000 >= 1000, so reading ends here. With two lines, or a next offset of 4600, it can
      // go on.
      const nextByteOffset = isCutInLine ? null : next;
      return { kind: 'text', content, lines, nextByteOffset, byteCappedAt, lineTruncated, token };
    }
    case 'tail': {
      const { content, lines, byteCappedAt, readToken: token } = result;
      return { kind: 'text', content, lines, nextByteOffset: null, byteCappedAt, lineTruncated: false, token };
    }
    case 'binary': {
      const { sizeBytes, mtimeNs, mimeGuess } = result;
      // A PDF of exactly the limit is still loaded. The limit holds for PDFs only; pictures are
      // loaded whatever their size.
      const isShown = isPdfMime(mimeGuess) ? sizeBytes <= MAX_PDF_PREVIEW_BYTES : isRasterImageMime(mimeGuess ?? '');
      return isShown ? readRaw(ref, ifNoneMatch) : { kind: 'meta', sizeBytes, mtimeNs, mimeGuess };
    }
    case 'unchanged':
      return { kind: 'unchanged', token: result.readToken };
    default:
      return unavailable(result.variant);
  }
}

async function readRaw({ device, path }: FileRef, ifNoneMatch?: string): Promise<ReadOutcome> {
  if (device === null) return readLocalBytes(path, ifNoneMatch);
  const result = await fsFetchRaw(device, { path, knownReadToken: ifNoneMatch });
  switch (result.variant) {
    case 'bytes':
      return bytes(path, result.blob, result.mimeType, result.readToken);
    case 'unchanged':
      // The outcome "unchanged" must carry a token. Without one, the answer becomes a failure that
      // can be retried.
      return result.readToken === null
        ? { kind: 'failure', reason: 'unreachable' }
        : { kind: 'unchanged', token: result.readToken };
    default:
      return unavailable(result.variant);
  }
}

async function readLocalBytes(path: string, ifNoneMatch?: string): Promise<ReadOutcome> {
  // The state is read first: an unchanged picture then isn't drawn again, and a later change makes the token outdated.
  const state = await fsStat(null, { path });
  // If the state can't be read, the bytes are still tried, but without a token the next read can't
  // be answered with "unchanged".
  const token = state.variant === 'stat' ? state.readToken : null;
  if (token !== null && token === ifNoneMatch) return { kind: 'unchanged', token };
  const result = await desktopBridge.readFileBytes(path);
  if (result.ok) {
    const mimeType = result.mimeType ?? 'application/octet-stream';
    return bytes(path, new Blob([result.bytes], { type: mimeType }), mimeType, token);
  }
  // Apart from "error", the bridge's reasons are passed on as they are, so each must also be an
  // `UnavailableReason`.
  return result.reason === 'error'
    ? { kind: 'failure', reason: 'error' }
    : { kind: 'unavailable', reason: result.reason };
}

/** Gives an SVG its type: guesses from the content call it text, and the window draws it only with the right type. */
function bytes(path: string, blob: Blob, reportedType: string, token: string | null): ReadOutcome {
  const mimeType = lowercaseExtension(path) === 'svg' ? 'image/svg+xml' : reportedType;
  // The type of a Blob can't be changed. A slice over its whole length has the same content under
  // the new type.
  return { kind: 'bytes', blob: blob.type === mimeType ? blob : blob.slice(0, blob.size, mimeType), mimeType, token };
}

async function listFolder(
  { device, path }: FileRef,
  { cursor, signal }: { cursor?: string; signal?: AbortSignal },
): Promise<ListOutcome> {
  const shape = { recursive: false, respectGitignore: true, includeHidden: true, maxEntries: LIST_PAGE_ENTRIES };
  const result = await fsList(device, { path, ...shape, cursor }, signal);
  if (result.variant !== 'entries') return unavailable(result.variant);
  // "src/a.ts" becomes "a.ts". Without a slash, `lastIndexOf` gives -1, so the slice starts at 0
  // and keeps the whole path.
  const entries = result.entries.map((entry) => ({
    name: entry.path.slice(entry.path.lastIndexOf('/') + 1),
    kind: entry.fileType ?? 'other',
  }));
  // `.git` is removed after the device has cut the page, so a page can hold fewer entries than the
  // limit, or none, while its cursor still leads on.
  return { kind: 'page', entries: entries.filter(({ name }) => name !== '.git'), cursor: result.nextCursor };
}

async function statFile({ device, path }: FileRef): Promise<StatOutcome> {
  const result = await fsStat(device, { path, sniff: true });
  if (result.variant !== 'stat') return unavailable(result.variant);
  const { fileType, sizeBytes, mtimeNs, sniff } = result;
  return { kind: 'stat', fileType, sizeBytes, mtimeNs, mimeGuess: sniff?.mimeGuess ?? null };
}
