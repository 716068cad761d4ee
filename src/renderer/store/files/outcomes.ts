/** There is nothing to show, and asking again would not change that. */
export type UnavailableReason = 'not-found' | 'not-a-file' | 'not-a-directory' | 'permission-denied' | 'too-large';

/** It could not be found out now. `unreachable`: the call failed on its way. */
export type FailureReason = 'offline' | 'unsupported' | 'unreachable' | 'error';

/** Whether reading again may help. A device that comes back online is asked again by itself. */
export const isRetryableFailure = (reason: UnavailableReason | FailureReason) =>
  reason === 'unreachable' || reason === 'error';

export type Nothing = { kind: 'unavailable'; reason: UnavailableReason } | { kind: 'failure'; reason: FailureReason };

/** How much of a text is read at a time. */
export const READ_WINDOW_LINES = 5000;

/** Lines of a text, from one byte of the file on. */
export interface TextWindow {
  content: string;
  lines: number;
  /** Where the next lines begin; null when none can follow. */
  nextByteOffset: number | null;
  /** The device's limit, when it kept something of the file back. */
  byteCappedAt: number | null;
  /** Too long a line was cut. */
  lineTruncated: boolean;
  /** Names the state in which the file was read. */
  token: string | null;
}

export interface MemoryNoteText {
  content: string;
  description: string | null;
  tags: string[];
  cues: string[];
  createdAt: string;
  updatedAt: string;
}

export interface FileFacts {
  sizeBytes: number;
  mtimeNs: number | null;
  mimeGuess: string | null;
}

export type ReadOutcome =
  | ({ kind: 'text' } & TextWindow)
  | { kind: 'bytes'; blob: Blob; mimeType: string; token: string | null }
  /** A file that is not worth its transfer. */
  | ({ kind: 'meta' } & FileFacts)
  | ({ kind: 'note' } & MemoryNoteText)
  /** The file is still as `ifNoneMatch` names it. */
  | { kind: 'unchanged'; token: string }
  | Nothing;

export type EntryKind = 'file' | 'directory' | 'other';

export interface FolderEntry {
  name: string;
  kind: EntryKind;
}

export type ListOutcome =
  /** The cursor leads to the next page. */
  { kind: 'page'; entries: FolderEntry[]; cursor: string | null } | Nothing;

export type StatOutcome = ({ kind: 'stat'; fileType: EntryKind } & FileFacts) | Nothing;

export type SearchOutcome =
  /** Paths are relative to the folder that was searched. */
  { kind: 'results'; hits: { path: string; kind: EntryKind }[]; truncated: boolean } | Nothing;
