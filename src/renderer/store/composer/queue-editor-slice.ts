import type { AppSlice, AppState } from '../app-state';
import { withoutKey } from '../collections';

/** A queued message that is being edited in its thread's composer. */
export interface QueuedEdit {
  id: string;
  /** As it was when editing began. */
  text: string;
  /** The attachments that came from the message, in order. */
  fileIds: readonly string[];
}

/** An edit that has left the composer, until the gateway has it. */
export interface LeavingEdit extends QueuedEdit {
  threadId: string;
  /** What the message is to say. Null: what it said before. */
  draft: string | null;
  /** It could not be saved, and comes back once the composer is free. */
  hasFailed: boolean;
}

export interface QueuedEditLoss {
  edit: QueuedEdit;
  reason: 'removed' | 'promoted' | 'lock-refused';
}

export interface QueueEditorSlice {
  editByThread: Readonly<Record<string, QueuedEdit>>;
  /** By message. */
  leavingEdits: Readonly<Record<string, LeavingEdit>>;
  /** Edits whose message went away meanwhile, until the user was told. */
  lostEditByThread: Readonly<Record<string, QueuedEditLoss>>;
  editingQueuedId(threadId: string): string | null;
  lostQueuedEdit(threadId: string): QueuedEditLoss | null;
  beginQueuedEdit(threadId: string, edit: QueuedEdit): void;
  /** The composer is free again. What it returns is to be settled when the gateway has answered. */
  endQueuedEdit(threadId: string, draft: string | null): LeavingEdit | null;
  /** Does nothing when the message is being edited anew. */
  settleQueuedEdit(edit: LeavingEdit, isDone: boolean): void;
  /** For the end of a session, which has yet to unlock their messages: the next one finds these left behind. */
  forgetCancelledEdits(): void;
  /** The message is gone or locked by others. */
  releaseQueuedRow(threadId: string, id: string, reason: QueuedEditLoss['reason']): void;
  ackQueuedEditLoss(threadId: string): void;
}

/** Whether this window edits the message, or has yet to hand it back to the gateway. */
export function hasInHand({ editByThread, leavingEdits }: AppState, threadId: string, messageId: string): boolean {
  return editByThread[threadId]?.id === messageId || messageId in leavingEdits;
}

export const queueEditorSessionDefaults = () => ({ editByThread: {}, leavingEdits: {}, lostEditByThread: {} });

export const createQueueEditorSlice: AppSlice<QueueEditorSlice> = (set, get) => ({
  ...queueEditorSessionDefaults(),
  editingQueuedId: (threadId) => get().editByThread[threadId]?.id ?? null,
  lostQueuedEdit: (threadId) => get().lostEditByThread[threadId] ?? null,
  beginQueuedEdit: (threadId, edit) =>
    set(({ editByThread, leavingEdits, lostEditByThread }) => ({
      editByThread: { ...editByThread, [threadId]: edit },
      leavingEdits: withoutKey(leavingEdits, edit.id),
      lostEditByThread: withoutKey(lostEditByThread, threadId),
    })),
  endQueuedEdit(threadId, draft) {
    const edit = get().editByThread[threadId];
    if (!edit) return null;
    const leaving = { ...edit, threadId, draft, hasFailed: false };
    set(({ editByThread, leavingEdits }) => ({
      editByThread: withoutKey(editByThread, threadId),
      leavingEdits: { ...leavingEdits, [edit.id]: leaving },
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
      leavingEdits: Object.fromEntries(Object.entries(leavingEdits).filter(([, { draft }]) => draft !== null)),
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
