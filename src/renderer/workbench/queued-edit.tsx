import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useEffect, useRef } from 'react';
import { useStore } from '../store/app-store';
import type { QueuedEditLoss } from '../store/composer/queue-editor-slice';
import { isReleasedEdit, markReleasedEdit, unmarkReleasedEdit } from '../store/composer/released-edits';
import { useVornStore } from '../store/session/session-scope';
import { act } from './act';
import { Button, TextBox } from './controls';

const LOSS_TITLES: Record<QueuedEditLoss['reason'], string> = {
  removed: 'The message you were editing was removed',
  promoted: 'The message you were editing was already sent',
  'lock-refused': "Couldn't take that message for editing",
};

/** The composer shows no attachments yet, which would be lost. */
export const isEditable = ({ attachments, images }: QueuedMessageInfo) => attachments.length + images.length === 0;

/** Takes a queued message into the thread's composer, whose own text joins the queue. */
export async function beginEdit(threadId: string, slot: string, { id, text }: QueuedMessageInfo) {
  const app = useStore.getState();
  if (app.editingQueuedId(threadId)) await saveEdit(threadId, slot);
  if (useStore.getState().editingQueuedId(threadId)) return; // the text of that one is not safe yet
  const draft = app.inputDraft(slot).trim();
  if (draft) void app.continueThread(threadId, draft, slot, undefined, true);
  unmarkReleasedEdit(threadId, id);
  app.beginQueuedEdit(threadId, { id, text, fileIds: [] });
  app.setInputDraft(slot, text);
  if (!(await act().lockQueuedMessage(threadId, id))) app.releaseQueuedRow(threadId, id, 'lock-refused');
}

async function saveEdit(threadId: string, slot: string) {
  const { editingQueuedId, endQueuedEdit, inputDraft, setInputDraft } = useStore.getState();
  const id = editingQueuedId(threadId);
  const text = inputDraft(slot);
  if (!id || !text.trim()) return;
  markReleasedEdit(threadId, id);
  if (!(await act().editQueuedMessage(threadId, id, text.trim(), [])) || editingQueuedId(threadId) !== id) return;
  endQueuedEdit(threadId);
  if (inputDraft(slot) === text) setInputDraft(slot, '');
}

/** Empties the composer. The message stays locked. */
export function endEdit(threadId: string, slot: string, id: string) {
  const { endQueuedEdit, setInputDraft } = useStore.getState();
  markReleasedEdit(threadId, id);
  endQueuedEdit(threadId);
  setInputDraft(slot, '');
}

/** The composer while it holds a queued message. */
export function QueuedEdit({ threadId, slot, id }: { threadId: string; slot: string; id: string }) {
  const text = useStore((state) => state.inputDrafts[slot] ?? '');
  const box = useRef<HTMLTextAreaElement>(null);
  useEffect(() => box.current?.focus(), []);
  const save = () => saveEdit(threadId, slot);
  const cancel = () => {
    endEdit(threadId, slot, id);
    return act().unlockQueuedMessage(threadId, id);
  };
  return (
    <div className="flex gap-2">
      <TextBox
        ref={box}
        name="Queued message"
        text={text}
        onChange={(next) => useStore.getState().setInputDraft(slot, next)}
        onEnter={save}
      />
      <Button name="Save" onClick={save} />
      <Button name="Cancel" onClick={cancel} />
    </div>
  );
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
    if (isIdle && abandoned) void beginEdit(threadId, slot, abandoned);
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
