import { areSame } from '@vorn/client-core/store/are-same';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, AppState } from '../app-state';
import { withoutKey } from '../collections';
import type { ComposerFile } from './composer-file';
import type { SentMessage } from './sent-messages';
import { composerWith, type Written } from './written';

/** A queued message that is being edited in its thread's composer. */
export interface QueuedEdit {
  id: string;
  /** As it was when editing began. */
  text: string;
  /** The attachments that came from the message, in order. */
  fileIds: readonly string[];
  /** Whether the gateway has locked the message for this edit. If it is unlocked later, another window has done that. */
  isLocked?: boolean;
}

export interface QueuedEditLoss {
  edit: QueuedEdit;
  reason: 'removed' | 'promoted' | 'lock-refused';
}

export interface QueueEditorSlice {
  editByThread: Readonly<Record<string, QueuedEdit>>;
  /** Messages whose editing has ended without a change, until the gateway has unlocked them. */
  releasedEdits: readonly string[];
  /** Edits whose message is gone, until the user has been told. */
  lostEditByThread: Readonly<Record<string, QueuedEditLoss>>;
  editingQueuedId(threadId: string): string | null;
  lostQueuedEdit(threadId: string): QueuedEditLoss | null;
  /** Replaces the content of the composer with `written`. */
  beginQueuedEdit(threadId: string, edit: QueuedEdit, written: Written): void;
  /** Empties the composer. Call `forgetReleasedEdit` with the returned id once the message is unlocked. */
  endQueuedEdit(threadId: string): string | null;
  forgetReleasedEdit(id: string): void;
  /** Ends the edit of a message that is gone or locked by others, unless it is just being saved. */
  releaseQueuedRow(threadId: string, id: string, reason: QueuedEditLoss['reason']): void;
  ackQueuedEditLoss(threadId: string): void;
}

/** Whether this window edits the message, or has yet to hand it back to the gateway. */
export const hasInHand = ({ editByThread, releasedEdits }: AppState, threadId: string, messageId: string): boolean =>
  editByThread[threadId]?.id === messageId || releasedEdits.includes(messageId);

/** Whether these are still the attachments that came from the message. */
export const hasItsFiles = ({ fileIds }: QueuedEdit, files: readonly ComposerFile[]) =>
  areSame(
    files.map(({ id }) => id),
    fileIds,
  );

/** Whether the message is still as it was when editing began. */
export const isUntouched = (edit: QueuedEdit, { text, files }: Written) =>
  text === edit.text && hasItsFiles(edit, files);

export const queueEditorSessionDefaults = () => ({ editByThread: {}, releasedEdits: [], lostEditByThread: {} });

const composerOf = (threadId: string) => makeComposerKey('thread', null, threadId);

/** Whether the message stands in the thread's composer, and is being looked at or saved. */
const isCheckingFor = (threadId: string) => (message: SentMessage) =>
  message.threadId === threadId && message.state === 'checking';

export const createQueueEditorSlice: AppSlice<QueueEditorSlice> = (set, get) => ({
  ...queueEditorSessionDefaults(),
  editingQueuedId: (threadId) => get().editByThread[threadId]?.id ?? null,
  lostQueuedEdit: (threadId) => get().lostEditByThread[threadId] ?? null,
  beginQueuedEdit: (threadId, edit, written) =>
    set((state) => ({
      ...composerWith(state, composerOf(threadId), [written]),
      editByThread: { ...state.editByThread, [threadId]: edit },
      releasedEdits: state.releasedEdits.filter((id) => id !== edit.id),
      lostEditByThread: withoutKey(state.lostEditByThread, threadId),
    })),
  endQueuedEdit(threadId) {
    const edit = get().editByThread[threadId];
    if (!edit) return null;
    set((state) => ({
      ...composerWith(state, composerOf(threadId), []),
      editByThread: withoutKey(state.editByThread, threadId),
      releasedEdits: [...state.releasedEdits, edit.id],
      sentMessages: state.sentMessages.filter((one) => !isCheckingFor(threadId)(one)),
    }));
    return edit.id;
  },
  forgetReleasedEdit: (id) =>
    set(({ releasedEdits }) => ({ releasedEdits: releasedEdits.filter((other) => other !== id) })),
  releaseQueuedRow: (threadId, id, reason) =>
    set((state) => {
      const edit = state.editByThread[threadId];
      // The agent may take a message in the moment in which it is saved.
      if (edit?.id !== id || state.sentMessages.some(isCheckingFor(threadId))) return state;
      return {
        editByThread: withoutKey(state.editByThread, threadId),
        lostEditByThread: { ...state.lostEditByThread, [threadId]: { edit, reason } },
      };
    }),
  ackQueuedEditLoss: (threadId) =>
    set(({ lostEditByThread }) => ({ lostEditByThread: withoutKey(lostEditByThread, threadId) })),
});
