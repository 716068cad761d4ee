import { areSame } from '@vorn/client-core/store/are-same';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { withoutKey } from '../collections';
import type { ComposerFile } from './composer-file';
import { composerWith, type Written, writtenIn } from './written';

/** A queued message that is being edited in its thread's composer. */
export interface QueuedEdit {
  id: string;
  /** As it was when editing began. */
  text: string;
  /** The attachments that came from the message, in order. Null when the gateway may have others by now. */
  fileIds: readonly string[] | null;
  /** Whether the gateway has locked the message for this edit. If it is unlocked later, another window has done that. */
  isLocked?: boolean;
}

/** An edit that has left the composer, until the gateway has it. */
export interface LeavingEdit extends QueuedEdit {
  threadId: string;
  /** The new content of the message. Null when the edit was cancelled. */
  written: Written | null;
  /** Whether the edit could not be saved. It then comes back once the composer is free. */
  hasFailed: boolean;
}

export interface QueuedEditLoss {
  edit: QueuedEdit;
  reason: 'removed' | 'promoted' | 'lock-refused';
}

export interface QueueEditorSlice {
  editByThread: Readonly<Record<string, QueuedEdit>>;
  /** By message id. */
  leavingEdits: Readonly<Record<string, LeavingEdit>>;
  /** Edits whose message is gone, until the user has been told. */
  lostEditByThread: Readonly<Record<string, QueuedEditLoss>>;
  editingQueuedId(threadId: string): string | null;
  lostQueuedEdit(threadId: string): QueuedEditLoss | null;
  /** Replaces the content of the composer with `written`. */
  beginQueuedEdit(threadId: string, edit: QueuedEdit, written: Written): void;
  /** Empties the composer. Pass the returned edit to `settleQueuedEdit` once the gateway has answered. */
  endQueuedEdit(threadId: string, isToBeSaved: boolean): LeavingEdit | null;
  /** Does nothing when the message is being edited anew. */
  settleQueuedEdit(edit: LeavingEdit, isDone: boolean): void;
  /** Called at the end of a session, which may leave their messages locked. The next session then finds these abandoned. */
  forgetCancelledEdits(): void;
  /** Ends the edit of a message that is gone or locked by others. */
  releaseQueuedRow(threadId: string, id: string, reason: QueuedEditLoss['reason']): void;
  ackQueuedEditLoss(threadId: string): void;
}

/** Whether this window edits the message, or has yet to hand it back to the gateway. */
export function hasInHand({ editByThread, leavingEdits }: AppState, threadId: string, messageId: string): boolean {
  return editByThread[threadId]?.id === messageId || messageId in leavingEdits;
}

/** Whether these are still the attachments that came from the message. */
export const hasItsFiles = ({ fileIds }: QueuedEdit, files: readonly ComposerFile[]) =>
  fileIds !== null &&
  areSame(
    files.map(({ id }) => id),
    fileIds,
  );

/** Whether the message is still as it was when editing began. */
export const isUntouched = (edit: QueuedEdit, { text, files }: Written) =>
  text === edit.text && hasItsFiles(edit, files);

export const queueEditorSessionDefaults = () => ({ editByThread: {}, leavingEdits: {}, lostEditByThread: {} });

const composerOf = (threadId: string) => makeComposerKey('thread', null, threadId);

export const createQueueEditorSlice: AppSlice<QueueEditorSlice> = (set, get) => ({
  ...queueEditorSessionDefaults(),
  editingQueuedId: (threadId) => get().editByThread[threadId]?.id ?? null,
  lostQueuedEdit: (threadId) => get().lostEditByThread[threadId] ?? null,
  beginQueuedEdit: (threadId, edit, written) =>
    set((state) => ({
      ...composerWith(state, composerOf(threadId), [written]),
      editByThread: { ...state.editByThread, [threadId]: edit },
      leavingEdits: withoutKey(state.leavingEdits, edit.id),
      lostEditByThread: withoutKey(state.lostEditByThread, threadId),
    })),
  endQueuedEdit(threadId, isToBeSaved) {
    const edit = get().editByThread[threadId];
    if (!edit) return null;
    const slot = composerOf(threadId);
    const written = isToBeSaved ? writtenIn(get(), slot) : null;
    const leaving = { ...edit, threadId, written, hasFailed: false };
    set((state) => ({
      ...composerWith(state, slot, []),
      editByThread: withoutKey(state.editByThread, threadId),
      leavingEdits: { ...state.leavingEdits, [edit.id]: leaving },
    }));
    return leaving;
  },
  settleQueuedEdit: (edit, isDone) =>
    set((state) => {
      if (state.leavingEdits[edit.id] !== edit) return state;
      const others = withoutKey(state.leavingEdits, edit.id);
      return { leavingEdits: isDone ? others : { ...others, [edit.id]: { ...edit, hasFailed: true } } };
    }),
  forgetCancelledEdits: () =>
    set(({ leavingEdits }) => ({
      leavingEdits: Object.fromEntries(Object.entries(leavingEdits).filter(([, { written }]) => written !== null)),
    })),
  releaseQueuedRow: (threadId, id, reason) =>
    set((state) => {
      const edit = state.editByThread[threadId];
      if (edit?.id !== id) return state;
      return {
        editByThread: withoutKey(state.editByThread, threadId),
        lostEditByThread: { ...state.lostEditByThread, [threadId]: { edit, reason } },
      };
    }),
  ackQueuedEditLoss: (threadId) =>
    set(({ lostEditByThread }) => ({ lostEditByThread: withoutKey(lostEditByThread, threadId) })),
});
