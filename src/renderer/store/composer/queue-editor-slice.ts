import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';
import { unmarkReleasedEdit } from './released-edits';

/** A queued message that is being edited in its thread's composer. */
export interface QueuedEdit {
  id: string;
  /** As it was when editing began. */
  text: string;
  /** The attachments that came from the message, in order. */
  fileIds: readonly string[];
}

export interface QueuedEditLoss {
  edit: QueuedEdit;
  reason: 'removed' | 'promoted' | 'lock-refused';
}

export interface QueueEditorSlice {
  editByThread: Readonly<Record<string, QueuedEdit>>;
  /** Edits whose message went away meanwhile, until the user was told. */
  lostEditByThread: Readonly<Record<string, QueuedEditLoss>>;
  editingQueuedId(threadId: string): string | null;
  lostQueuedEdit(threadId: string): QueuedEditLoss | null;
  beginQueuedEdit(threadId: string, edit: QueuedEdit): void;
  endQueuedEdit(threadId: string): void;
  /** The message is gone or locked by others. */
  releaseQueuedRow(threadId: string, id: string, reason: QueuedEditLoss['reason']): void;
  ackQueuedEditLoss(threadId: string): void;
}

export const queueEditorSessionDefaults = () => ({ editByThread: {}, lostEditByThread: {} });

export const createQueueEditorSlice: AppSlice<QueueEditorSlice> = (set, get) => ({
  ...queueEditorSessionDefaults(),
  editingQueuedId: (threadId) => get().editByThread[threadId]?.id ?? null,
  lostQueuedEdit: (threadId) => get().lostEditByThread[threadId] ?? null,
  beginQueuedEdit: (threadId, edit) =>
    set(({ editByThread, lostEditByThread }) => ({
      editByThread: { ...editByThread, [threadId]: edit },
      lostEditByThread: withoutKey(lostEditByThread, threadId),
    })),
  endQueuedEdit: (threadId) => set(({ editByThread }) => ({ editByThread: withoutKey(editByThread, threadId) })),
  releaseQueuedRow(threadId, id, reason) {
    unmarkReleasedEdit(threadId, id);
    set((state) => {
      const edit = state.editByThread[threadId];
      if (edit?.id !== id) return state;
      return {
        editByThread: withoutKey(state.editByThread, threadId),
        lostEditByThread: { ...state.lostEditByThread, [threadId]: { edit, reason } },
      };
    });
  },
  ackQueuedEditLoss: (threadId) =>
    set(({ lostEditByThread }) => ({ lostEditByThread: withoutKey(lostEditByThread, threadId) })),
});
