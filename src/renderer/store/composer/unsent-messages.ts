import { textsIn } from '@vorn/client-core/prompts/pending-prompt';
import { makeComposerKey, threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import type { SessionState } from '../session/session-state';
import { isUntouched } from './queue-editor-slice';
import { messageIn } from './sent-messages';
import { hasContent, type Written, writtenIn } from './written';

/** Something written in this window that would be lost if the window closed now. */
export interface UnsentMessage {
  /** The composer in which it stands, or that it has left. Of text from elsewhere: that of its thread, or Home's. */
  slot: string;
  /** The thread to which it goes. Null if it starts one, or belongs to none. */
  threadId: string | null;
  /** Empty if there are only attachments. */
  text: string;
  /** Whether the user has sent it, and the gateway doesn't have it yet. Otherwise it waits for the user. */
  isOnItsWay: boolean;
}

/**
 * Returns the drafts of all composers, and what is on its way: messages, edits of queued ones, answers to prompts and
 * other texts that were handed over. `selectUnsentAnswers` has the answers that are still being written.
 */
export function selectUnsentMessages(app: AppState): UnsentMessage[] {
  const { inputDrafts, attachedFilesBySlot, sentMessages, awaitedSaves, editByThread } = app;
  const waiting = (slot: string, written: Written): UnsentMessage[] =>
    hasContent(written)
      ? [{ slot, threadId: threadIdFromComposerKey(slot), text: written.text, isOnItsWay: false }]
      : [];

  const slots = new Set([...Object.keys(inputDrafts), ...Object.keys(attachedFilesBySlot)]);
  const drafts = [...slots].flatMap((slot) => {
    const written = writtenIn(app, slot);
    const edit = editByThread[threadIdFromComposerKey(slot) ?? ''];
    const isOnItsWay = messageIn(app, slot, 'checking');
    return isOnItsWay || (edit && isUntouched(edit, written)) ? [] : waiting(slot, written);
  });
  const back = sentMessages.flatMap((message) => (message.state === 'waiting' ? waiting(message.slot, message) : []));
  const onTheirWay = awaitedSaves.flatMap(({ sent }) =>
    sent ? { slot: composerOf(sent.threadId), ...sent, isOnItsWay: true } : [],
  );
  return [...drafts, ...back, ...onTheirWay];
}

/** Returns what is written in the text fields of prompts. */
export const selectUnsentAnswers = ({ pendingPromptsByThread }: SessionState): UnsentMessage[] =>
  [...pendingPromptsByThread.values()].flatMap((prompt) => {
    const text = textsIn(prompt);
    const { threadId } = prompt;
    return text ? { slot: composerOf(threadId), threadId, text, isOnItsWay: false } : [];
  });

const composerOf = (threadId: string | null) => makeComposerKey(threadId === null ? 'home' : 'thread', null, threadId);
