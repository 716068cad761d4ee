import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useEffect } from 'react';
import { useStore } from '../app-store';
import { vornStore } from '../session/running-session';
import { useVornStore } from '../session/session-scope';
import { isReleasedEdit, markReleasedEdit, type QueuedEditLoss, unmarkReleasedEdit } from './queue-editor-slice';

const LOSS_TITLES: Record<QueuedEditLoss['reason'], string> = {
  removed: 'The message you were editing was removed',
  promoted: 'The message you were editing was already sent',
  'lock-refused': "Couldn't take that message for editing",
};

/** The composer shows no attachments yet, which would be lost. */
export const isEditable = ({ attachments, images }: QueuedMessageInfo) => attachments.length + images.length === 0;

/** Takes a queued message into the thread's composer, whose own text joins the queue. */
export async function startEditingQueued(threadId: string, slot: string, { id, text }: QueuedMessageInfo) {
  const app = useStore.getState();
  if (app.editingQueuedId(threadId)) await saveQueuedEdit(threadId, slot);
  if (useStore.getState().editingQueuedId(threadId)) return; // the text of that one is not safe yet
  const draft = app.inputDraft(slot).trim();
  if (draft) void app.continueThread(threadId, draft, slot, undefined, true);
  unmarkReleasedEdit(threadId, id);
  app.beginQueuedEdit(threadId, { id, text, fileIds: [] });
  app.setInputDraft(slot, text);
  if (!(await vornStore().getState().lockQueuedMessage(threadId, id))) {
    app.releaseQueuedRow(threadId, id, 'lock-refused');
  }
}

export async function saveQueuedEdit(threadId: string, slot: string) {
  const { editingQueuedId, endQueuedEdit, inputDraft, setInputDraft } = useStore.getState();
  const id = editingQueuedId(threadId);
  const text = inputDraft(slot);
  if (!id || !text.trim()) return;
  markReleasedEdit(threadId, id);
  const isSaved = await vornStore().getState().editQueuedMessage(threadId, id, text.trim(), []);
  if (!isSaved || editingQueuedId(threadId) !== id) return;
  endQueuedEdit(threadId);
  if (inputDraft(slot) === text) setInputDraft(slot, '');
}

/** Empties the composer. Without `unlock`, the message stays locked: for one that is removed. */
export async function cancelEditingQueued(threadId: string, slot: string, { unlock = true } = {}) {
  const { editingQueuedId, endQueuedEdit, setInputDraft } = useStore.getState();
  const id = editingQueuedId(threadId);
  if (!id) return;
  markReleasedEdit(threadId, id);
  endQueuedEdit(threadId);
  setInputDraft(slot, '');
  if (unlock) await vornStore().getState().unlockQueuedMessage(threadId, id);
}

/** Takes up an edit that a window left behind when it went away, and tells of one whose message is gone. */
export function useQueuedEdits(threadId: string, slot: string) {
  const isIdle = useStore((state) => !state.editByThread[threadId] && !state.inputDrafts[slot]);
  const abandoned = useVornStore((state) =>
    selectQueuedMessages(state, threadId).find(
      (row) => row.locked && isEditable(row) && !isReleasedEdit(threadId, row.id),
    ),
  );
  useEffect(() => {
    if (isIdle && abandoned) void startEditingQueued(threadId, slot, abandoned);
  }, [isIdle, abandoned, threadId, slot]);

  const loss = useStore((state) => state.lostEditByThread[threadId]);
  useEffect(() => {
    if (!loss) return;
    const { inputDraft, setInputDraft, addToast, ackQueuedEditLoss } = useStore.getState();
    const isUntouched = inputDraft(slot) === loss.edit.text;
    if (isUntouched) setInputDraft(slot, '');
    const description = isUntouched ? undefined : 'Your text stays in the composer and will send as a new message.';
    addToast({ title: LOSS_TITLES[loss.reason], description, type: 'info' });
    ackQueuedEditLoss(threadId);
  }, [loss, threadId, slot]);
}
