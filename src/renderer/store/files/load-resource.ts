import { isSameData } from '@vorn/client-core/store/same-data';
import { pictureOf } from '../../drawing/draw-svg';
import { reduceHuge } from '../composer/prepare-image';
import type { FailureReason, ListOutcome, Nothing, ReadOutcome, UnavailableReason } from './outcomes';
import type { ResourceProvider } from './providers/provider';
import type { BytesDoc, FolderDoc, ResourceDoc, TextDoc } from './resource-doc';
import type { ResourceRef } from './resource-ref';

/** What a view needs: the content, a folder's entries, or only the facts about a file. */
export type FetchPreference = 'content' | 'dir' | 'meta';

export interface Source {
  provider: ResourceProvider;
  ref: ResourceRef;
  /** What was read last. It is returned again when nothing has changed. */
  known: ResourceDoc | null;
  signal: AbortSignal;
}

/** A document without an object URL. Only the store makes these, since it must also free them. */
export type LoadedDoc = ResourceDoc | Omit<BytesDoc, 'objectUrl'>;
export type Loaded = { doc: LoadedDoc } | { failure: FailureReason };

/** Reads a resource again, and a long one as far as before, so that people keep their place in it. */
export async function loadResource(source: Source, prefer: FetchPreference): Promise<Loaded> {
  const { provider, ref, known, signal } = source;
  const wanted = wantedOf(known, prefer);
  if (wanted === 'dir') {
    const outcome = await listFolder(source);
    if (!isUnavailable(outcome, 'not-a-directory')) return folderLoaded(source, outcome);
  }
  if (wanted === 'meta' && provider.stat) {
    const outcome = await provider.stat(ref);
    if (outcome.kind !== 'stat') return nothingLoaded(outcome);
    const { fileType, sizeBytes, mtimeNs, mimeGuess } = outcome;
    if (fileType !== 'directory') return { doc: { kind: 'meta', fileType, sizeBytes, mtimeNs, mimeGuess } };
    return folderLoaded(source, await listFolder(source));
  }
  const token = known?.kind === 'text' || known?.kind === 'bytes' ? known.token : null;
  const outcome = await provider.read(ref, { ifNoneMatch: token ?? undefined, signal });
  if (isUnavailable(outcome, 'not-a-file')) return folderLoaded(source, await listFolder(source));
  return contentLoaded(source, outcome);
}

/** Reads what follows the last window of a text, or the last page of a folder. */
export async function loadMoreOf(source: Source, known: TextDoc | FolderDoc): Promise<Loaded> {
  const { provider, ref, signal } = source;
  if (known.kind === 'dir') {
    const outcome = await provider.list(ref, { cursor: known.cursor ?? undefined, signal });
    if (outcome.kind !== 'page') return nothingLoaded(outcome);
    return { doc: { kind: 'dir', entries: [...known.entries, ...outcome.entries], cursor: outcome.cursor } };
  }
  const outcome = await provider.read(ref, { byteOffset: known.nextByteOffset ?? undefined, signal });
  if (outcome.kind === 'text') return { doc: joined(known, outcome) };
  if (outcome.kind === 'failure') return nothingLoaded(outcome);
  return loadResource({ ...source, known: null }, 'content'); // it is no text any more
}

/** Returns what to read. A known document decides this, not the view: a folder stays a folder for all views. */
function wantedOf(known: ResourceDoc | null, prefer: FetchPreference): FetchPreference {
  if (known?.kind === 'dir') return 'dir';
  // A file that held no text may hold some now.
  return known && known.kind !== 'meta' ? 'content' : prefer;
}

async function contentLoaded({ provider, ref, known, signal }: Source, outcome: ReadOutcome): Promise<Loaded> {
  switch (outcome.kind) {
    case 'text': {
      let doc: TextDoc = outcome;
      // Reads one line more than before if the text was complete, so that it stays complete when it grows.
      const wanted = known?.kind === 'text' ? known.lines + Number(known.nextByteOffset === null) : 0;
      while (doc.lines < wanted && doc.nextByteOffset !== null) {
        const next = await provider.read(ref, { byteOffset: doc.nextByteOffset, signal });
        if (next.kind === 'failure') return nothingLoaded(next);
        if (next.kind !== 'text') break;
        doc = joined(doc, next);
      }
      return { doc };
    }
    case 'meta':
      return { doc: { ...outcome, fileType: 'file' } };
    case 'bytes':
      return {
        doc: { ...outcome, picture: (await pictureOf(outcome.blob)) ?? (await reduceHuge(outcome.blob, signal)) },
      };
    case 'note':
      return { doc: outcome };
    case 'unchanged':
      return known ? { doc: known } : { failure: 'error' };
    default:
      return nothingLoaded(outcome);
  }
}

function joined(doc: TextDoc, next: Extract<ReadOutcome, { kind: 'text' }>): TextDoc {
  return {
    ...next,
    content: `${doc.content}\n${next.content}`,
    lines: doc.lines + next.lines,
    lineTruncated: doc.lineTruncated || next.lineTruncated,
    token: doc.token === next.token ? doc.token : null,
  };
}

async function listFolder({ provider, ref, known, signal }: Source): Promise<ListOutcome> {
  const wanted = known?.kind === 'dir' ? known.entries.length + Number(known.cursor === null) : 0;
  let listed = await provider.list(ref, { signal });
  while (listed.kind === 'page' && listed.cursor !== null && listed.entries.length < wanted) {
    const next = await provider.list(ref, { cursor: listed.cursor, signal });
    if (next.kind !== 'page') return next;
    listed = { ...next, entries: [...listed.entries, ...next.entries] };
  }
  return listed;
}

function folderLoaded({ known }: Source, outcome: ListOutcome): Loaded {
  if (outcome.kind !== 'page') return nothingLoaded(outcome);
  const doc: FolderDoc = { kind: 'dir', entries: outcome.entries, cursor: outcome.cursor };
  return { doc: known && isSameData(known, doc) ? known : doc };
}

function nothingLoaded(outcome: Nothing): Loaded {
  return outcome.kind === 'failure' ? { failure: outcome.reason } : { doc: outcome };
}

function isUnavailable(outcome: { kind: string }, reason: UnavailableReason) {
  return outcome.kind === 'unavailable' && (outcome as { reason?: UnavailableReason }).reason === reason;
}
