import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useEffect } from 'react';
import { useStore } from '../app-store';
import { vornStore } from '../session/running-session';
import { useStoreView } from '../store-view';
import { takeInHand } from './message-in-hand';
import { hasInHand, type LeavingEdit, type QueuedEditLoss } from './queue-editor-slice';

const LOSS_TITLES: Record<QueuedEditLoss['reason'], string> = {
  removed: 'The message you were editing was removed',
  promoted: 'The message you were editing was already sent',
  'lock-refused': "Couldn't take that message for editing",
};

/** The composer shows no attachments yet, which would be lost. */
export const isEditable = ({ attachments, images }: QueuedMessageInfo) => attachments.length + images.length === 0;

const findQueued = (threadId: string, id: string) =>
  selectQueuedMessages(vornStore().getState(), threadId).find((row) => row.id === id);

/** Takes a queued message into the thread's composer, whose own text joins the queue. */
export async function startEditingQueued(threadId: string, slot: string, { id, text }: QueuedMessageInfo) {
  const begin = () => {
    const { leavingEdits, editingQueuedId, inputDraft, continueThread } = useStore.getState();
    const unsaved = leavingEdits[id]?.draft;
    const draft = inputDraft(slot).trim();
    if (editingQueuedId(threadId)) void (draft ? saveQueuedEdit : cancelEditingQueued)(threadId, slot);
    else if (draft) void continueThread(threadId, draft, slot, undefined, true);
    showEdit(threadId, slot, { id, text }, unsaved ?? text);
  };
  if (hasInHand(useStore.getState(), threadId, id)) begin();
  else if (!(await takeInHand(threadId, id, begin))) {
    return useStore.getState().addToast({ title: LOSS_TITLES['lock-refused'], type: 'info' });
  }

  const edit = useStore.getState().editByThread[threadId];
  const isLocked = await vornStore().getState().lockQueuedMessage(threadId, id);
  const { editByThread, inputDraft, releaseQueuedRow } = useStore.getState();
  if (!edit || editByThread[threadId] !== edit) return;
  if (!isLocked) return releaseQueuedRow(threadId, id, 'lock-refused');
  // Somebody else may have changed it just before.
  const row = findQueued(threadId, id);
  if (row && row.text !== text && inputDraft(slot) === text) showEdit(threadId, slot, row);
}

function showEdit(threadId: string, slot: string, { id, text }: { id: string; text: string }, draft = text) {
  const { beginQueuedEdit, setInputDraft } = useStore.getState();
  beginQueuedEdit(threadId, { id, text, fileIds: [] });
  setInputDraft(slot, draft);
}

/** The composer is free at once. Should the save fail, the edit comes back as soon as nothing else stands there. */
export async function saveQueuedEdit(threadId: string, slot: string) {
  const { inputDraft, endQueuedEdit, setInputDraft, settleQueuedEdit } = useStore.getState();
  const text = inputDraft(slot).trim();
  const edit = text ? endQueuedEdit(threadId, text) : null;
  if (!edit) return;
  setInputDraft(slot, '');
  settleQueuedEdit(edit, await vornStore().getState().editQueuedMessage(threadId, edit.id, text, []));
}

/** Hands the first waiting message to the agent's running turn. Returns whether there was one, and none was being edited. */
export function steerTopQueuedMessage(threadId: string, _slot: string): boolean {
  if (useStore.getState().editingQueuedId(threadId)) return false;
  const { getState } = vornStore();
  const first = selectQueuedMessages(getState(), threadId).find(({ state }) => state === 'queued');
  if (first) void getState().steerQueuedMessage(threadId, first.id);
  return first !== undefined;
}

/** Empties the composer, and leaves the message as it was. */
export async function cancelEditingQueued(threadId: string, slot: string) {
  const { endQueuedEdit, setInputDraft, settleQueuedEdit } = useStore.getState();
  const edit = endQueuedEdit(threadId, null);
  if (!edit) return;
  setInputDraft(slot, '');
  await vornStore().getState().unlockQueuedMessage(threadId, edit.id);
  settleQueuedEdit(edit, true);
}

/** Empties the composer when the message is being edited there. */
export async function removeQueued(threadId: string, slot: string, id: string) {
  const { editingQueuedId, endQueuedEdit, setInputDraft, settleQueuedEdit } = useStore.getState();
  const { removeQueuedMessage, unlockQueuedMessage } = vornStore().getState();
  const edit = editingQueuedId(threadId) === id ? endQueuedEdit(threadId, null) : null;
  if (edit) setInputDraft(slot, '');
  await removeQueuedMessage(threadId, id);
  if (!edit) return;
  if (findQueued(threadId, id)) await unlockQueuedMessage(threadId, id);
  settleQueuedEdit(edit, true);
}

/**
 * Keeps what is written in the thread's composer and what waits in its queue apart: gives back what could not be saved or
 * sent while the composer held something else, takes up an edit that a window left behind when it went away, and tells of
 * one whose message is gone.
 */
export function useQueuedEdits(threadId: string, slot: string) {
  const loss = useStore((state) => state.lostEditByThread[threadId]);
  useEffect(() => {
    if (loss) tellLoss(threadId, slot, loss);
  }, [loss, threadId, slot]);

  const isEditing = useStore((state) => threadId in state.editByThread);
  const held = useStore((state) => state.heldMessagesBySlot[slot]);
  useEffect(() => {
    if (held && !isEditing && !loss) useStore.getState().putBackHeldMessages(slot);
  }, [held, isEditing, loss, slot]);

  const isFree = useStore((state) => isComposerFree(threadId, slot, state));
  const unsaved = useStore((state) =>
    Object.values(state.leavingEdits).find((edit) => edit.threadId === threadId && edit.hasFailed),
  );
  const abandonedId = useStoreView(({ app, domain }) => {
    const isAbandoned = (row: QueuedMessageInfo) => row.locked && isEditable(row) && !hasInHand(app, threadId, row.id);
    return selectQueuedMessages(domain, threadId).find(isAbandoned)?.id;
  });
  useEffect(() => {
    if (!isFree) return;
    if (unsaved) return bringBack(threadId, slot, unsaved);
    if (!abandonedId) return;
    const waiting = new AbortController();
    void takeUp(threadId, slot, abandonedId, waiting.signal);
    return () => waiting.abort();
  }, [isFree, unsaved, abandonedId, threadId, slot]);
}

function isComposerFree(threadId: string, slot: string, state = useStore.getState()) {
  const { editByThread, lostEditByThread, inputDrafts, attachedFilesBySlot, heldMessagesBySlot } = state;
  const isInUse = threadId in editByThread || threadId in lostEditByThread;
  return !(isInUse || slot in inputDrafts || slot in attachedFilesBySlot || slot in heldMessagesBySlot);
}

function tellLoss(threadId: string, slot: string, { edit, reason }: QueuedEditLoss) {
  const { inputDraft, setInputDraft, addToast, ackQueuedEditLoss } = useStore.getState();
  const draft = inputDraft(slot);
  // A save can have arrived although nobody said so.
  const sent = selectThreadMessages(vornStore().getState(), threadId)?.get(edit.id)?.content;
  const isKnown = draft === edit.text || draft.trim() === sent?.trim();
  if (isKnown) setInputDraft(slot, '');
  const description = isKnown ? undefined : 'Your text stays in the composer and will send as a new message.';
  addToast({ title: LOSS_TITLES[reason], description, type: 'info' });
  ackQueuedEditLoss(threadId);
}

function bringBack(threadId: string, slot: string, { id, text, draft }: LeavingEdit) {
  if (!isComposerFree(threadId, slot)) return;
  showEdit(threadId, slot, { id, text }, draft ?? text);
  if (findQueued(threadId, id)) return;
  const wasSent = selectThreadMessages(vornStore().getState(), threadId)?.has(id);
  useStore.getState().releaseQueuedRow(threadId, id, wasSent ? 'promoted' : 'removed');
}

async function takeUp(threadId: string, slot: string, id: string, signal: AbortSignal) {
  await takeInHand(
    threadId,
    id,
    async () => {
      // The window that had it may have saved it a moment ago.
      const row = await vornStore().getState().refreshQueuedMessage(threadId, id);
      if (row?.locked && !signal.aborted && isComposerFree(threadId, slot)) showEdit(threadId, slot, row);
    },
    signal,
  );
}
