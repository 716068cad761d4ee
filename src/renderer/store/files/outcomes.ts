/** Why there is nothing to show. Reading again would not change that. */
export type UnavailableReason = 'not-found' | 'not-a-file' | 'not-a-directory' | 'permission-denied' | 'too-large';

/** Why a read has failed for now. `unreachable` means that the call failed on its way. */
export type FailureReason = 'offline' | 'unsupported' | 'unreachable' | 'error';

/** Whether the user should be offered to try again. When a device comes back online, the store tries again by itself. */
export const isRetryableFailure = (reason: UnavailableReason | FailureReason) =>
  reason === 'unreachable' || reason === 'error';

export type Nothing = { kind: 'unavailable'; reason: UnavailableReason } | { kind: 'failure'; reason: FailureReason };

/** Lines of a text, beginning at a byte of the file. */
export interface TextWindow {
  content: string;
  lines: number;
  /** Where the next lines begin; null when none can follow. */
  nextByteOffset: number | null;
  /** The device's limit in bytes, if it has cut the text. */
  byteCappedAt: number | null;
  /** Whether a line was cut because it is too long. */
  lineTruncated: boolean;
  /** Identifies the state of the file that was read. */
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
  /** The facts about a file whose content isn't transferred. */
  | ({ kind: 'meta' } & FileFacts)
  | ({ kind: 'note' } & MemoryNoteText)
  /** The file is still in the state that `ifNoneMatch` names. */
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
