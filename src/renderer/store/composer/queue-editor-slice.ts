import type { AppSlice } from '../app-state';
import { withoutKey } from '../collections';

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

/**
 * The queued messages whose editing this window gave up, while the gateway may still show them locked. An idle composer
 * takes up a locked message as an edit that was left behind, except these.
 */
const released = new Set<string>();

const pair = (threadId: string, messageId: string) => `${threadId} ${messageId}`;

export const markReleasedEdit = (threadId: string, messageId: string) => void released.add(pair(threadId, messageId));
export const unmarkReleasedEdit = (threadId: string, messageId: string) =>
  void released.delete(pair(threadId, messageId));
export const isReleasedEdit = (threadId: string, messageId: string) => released.has(pair(threadId, messageId));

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
