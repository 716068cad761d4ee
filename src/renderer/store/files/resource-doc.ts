import type { FileFacts, FolderEntry, MemoryNoteText, TextWindow, UnavailableReason } from './outcomes';

/** A text as far as it was read. It has no token if it was joined from different states of the file. */
export type TextDoc = { kind: 'text' } & TextWindow;

/** A folder as far as it was listed. A cursor means that there are more entries. */
export interface FolderDoc {
  kind: 'dir';
  entries: readonly FolderEntry[];
  cursor: string | null;
}

export interface BytesDoc {
  kind: 'bytes';
  blob: Blob;
  mimeType: string;
  /** What views show in place of an SVG. */
  picture?: Blob;
  /** An address for what views show, which is valid as long as the store keeps it. */
  objectUrl: string;
  token: string | null;
}

/** What there is to show of a resource. */
export type ResourceDoc =
  | TextDoc
  | FolderDoc
  | BytesDoc
  | ({ kind: 'meta'; fileType: 'file' | 'other' } & FileFacts)
  | ({ kind: 'note' } & MemoryNoteText)
  | { kind: 'unavailable'; reason: UnavailableReason };

const BASE_COST = 128;
const COST_OF_ENTRY = 48;

/** About how many bytes a document takes. */
export function docSize(doc: ResourceDoc | null): number {
  switch (doc?.kind) {
    case 'text':
    case 'note':
      return BASE_COST + 2 * doc.content.length;
    case 'bytes':
      return BASE_COST + doc.blob.size + (doc.picture?.size ?? 0);
    case 'dir':
      return BASE_COST + COST_OF_ENTRY * doc.entries.length;
    default:
      return BASE_COST;
  }
}
