import { displayStatus } from '@vorn/toolbox-protocol/git';
import type { EditSessionState } from '../../files/edit-state';
import { obstacleOf } from '../../files/edit-state';
import type { ResourceSnapshot } from '../../store/files/file-store';
import { NOTES, noContentNote } from '../notes';
import type { HeadContent } from './head-content';
import type { Change } from './shown-files';

/** What stands below a file's row. */
export type DiffContent =
  | { kind: 'loading' }
  | { kind: 'note'; note: string }
  /** The device computes the diff. */
  | { kind: 'patch' }
  /** The text of a deleted file. */
  | { kind: 'deleted'; text: string }
  /** A diff in which the new text can be edited. */
  | { kind: 'editor'; headText: string };

interface Sides extends Pick<ResourceSnapshot, 'doc' | 'failure'> {
  change: Change;
  head: HeadContent | null;
  /** Whether the file is a symbolic link, whose text would be that of another file. Null until it is known. */
  isLink: boolean | null;
  session: EditSessionState | null;
  /** What is on show now. */
  shown: DiffContent;
}

export function diffContent({ change, head, isLink, doc, failure, session, shown }: Sides): DiffContent {
  const isOnDisk = displayStatus(change.staged, change.unstaged) !== 'deleted';
  const isEditable = doc?.kind === 'text' && obstacleOf(doc) === null;
  const isGone = !isOnDisk || (doc?.kind === 'unavailable' && doc.reason === 'not-found');
  // The file was deleted and has just been saved again, which neither listing nor file store know yet.
  const isRestored = isGone && session?.missing === false && shown.kind === 'editor';
  // Unsaved edits are nowhere else, so the editor stays.
  if (isRestored || (session?.isUnsaved && (shown.kind === 'editor' || !isEditable))) {
    if (head?.kind === 'text') return { kind: 'editor', headText: head.content };
    return shown.kind === 'editor' ? shown : { kind: 'editor', headText: '' };
  }
  // What is on show stays until there is something new.
  if (!head || (isOnDisk && (isLink === null || (!doc && !failure)))) return shown;
  if (isOnDisk) {
    if (isLink) return { kind: 'patch' };
    if (!doc) return note(NOTES.unreadableFile);
    if (doc.kind === 'dir') return { kind: 'patch' }; // a repository inside this one
    if (doc.kind === 'unavailable') {
      return note(doc.reason === 'not-found' ? NOTES.missingFile : NOTES.unreadableFile);
    }
    if (doc.kind !== 'text') return note(NOTES.binary);
  }
  if (head.kind === 'binary') return note(NOTES.binary);
  if (head.kind === 'patch_only') return { kind: 'patch' };
  if (!isOnDisk) return head.content ? { kind: 'deleted', text: head.content } : note(noContentNote(change));
  return isEditable ? { kind: 'editor', headText: head.content } : { kind: 'patch' };
}

const note = (text: string): DiffContent => ({ kind: 'note', note: text });
