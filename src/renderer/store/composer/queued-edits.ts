import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { sleep } from '@vorn/gateway-api/clock';
import type { QueuedMessageInfo } from '@vorn/gateway-api/queued-message';
import { useEffect } from 'react';
import { useStore } from '../app-store';
import { vornStore } from '../session/running-session';
import { storeView, useStoreView } from '../store-view';
import { releaseFiles } from './attached-files';
import { takeInHand } from './message-in-hand';
import { hasInHand, isUntouched, type QueuedEditLoss } from './queue-editor-slice';
import { fetchPreviews, filesFromQueued } from './queued-files';
import { messageIn, selectCanSend, sendWritten, withWaiting } from './sent-messages';
import { composerWith, hasContent, writtenIn } from './written';

const LOST_EDIT_TITLE: Record<QueuedEditLoss['reason'], string> = {
  removed: 'The message you were editing was removed',
  promoted: 'The message you were editing was already sent',
  'lock-refused': "Couldn't take that message for editing",
};

/** How long the feed may take to tell what another window has done. */
const FEED_WAIT_MS = 500;

const findQueued = (threadId: string, id: string) =>
  selectQueuedMessages(vornStore().getState(), threadId).find((row) => row.id === id);

const refuse = (description?: string) =>
  useStore.getState().addToast({ title: LOST_EDIT_TITLE['lock-refused'], description, type: 'info' });

/** Opens a queued message for editing in the thread's composer. What is in the composer is sent first. */
export async function startEditingQueued(threadId: string, slot: string, { id }: QueuedMessageInfo) {
  if (useStore.getState().editingQueuedId(threadId) === id || !(await emptyComposer(threadId, slot))) return;
  const row = findQueued(threadId, id);
  if (!row) return refuse();
  const begin = () => {
    if (!isComposerFree(threadId, slot)) return; // the user writes something else by now
    showEdit(threadId, slot, row);
    useStore.getState().requestChatComposerFocus();
  };
  if (hasInHand(useStore.getState(), threadId, id)) begin();
  else if (!(await takeInHand(threadId, id, begin))) return refuse();

  const edit = useStore.getState().editByThread[threadId];
  if (edit?.id !== id) return;
  const isLocked = await vornStore().getState().lockQueuedMessage(threadId, id);
  const { editByThread, beginQueuedEdit, releaseQueuedRow } = useStore.getState();
  if (editByThread[threadId] !== edit) return;
  if (!isLocked) return releaseQueuedRow(threadId, id, 'lock-refused');
  beginQueuedEdit(threadId, { ...edit, isLocked }, writtenIn(useStore.getState(), slot));
}

/** Sends what is in the composer, or ends an edit without changes. Returns whether the composer is free then. */
async function emptyComposer(threadId: string, slot: string): Promise<boolean> {
  const state = useStore.getState();
  const edit = state.editByThread[threadId];
  const written = writtenIn(state, slot);
  if (edit && (!hasContent(written) || isUntouched(edit, written))) void cancelEditingQueued(threadId, slot);
  else if (hasContent(written)) {
    if (!selectCanSend(slot)(storeView())) refuse("What you have written can't be sent yet.");
    if (!(await sendWritten({ slot, threadId }))) return false;
  }
  return isComposerFree(threadId, slot);
}

function showEdit(threadId: string, slot: string, row: QueuedMessageInfo, isLocked = false) {
  const { id, text } = row;
  const files = filesFromQueued(row);
  const edit = { id, text, fileIds: files.map((file) => file.id), isLocked };
  useStore.getState().beginQueuedEdit(threadId, edit, { text, files });
  fetchPreviews(slot);
}

/** Empties the composer, and leaves the message as it was. */
export async function cancelEditingQueued(threadId: string, slot: string) {
  const id = dropEdit(threadId, slot);
  if (id === null) return;
  await vornStore().getState().unlockQueuedMessage(threadId, id);
  useStore.getState().forgetReleasedEdit(id);
}

/** Returns the id of the message that was being edited. */
function dropEdit(threadId: string, slot: string): string | null {
  const { attachedFiles, endQueuedEdit } = useStore.getState();
  const files = attachedFiles(slot);
  const id = endQueuedEdit(threadId);
  if (id !== null) releaseFiles(files);
  return id;
}

/** Empties the composer when the message is being edited there. */
export async function removeQueued(threadId: string, slot: string, id: string) {
  const { removeQueuedMessage, unlockQueuedMessage } = vornStore().getState();
  const isEdited = useStore.getState().editingQueuedId(threadId) === id;
  if (isEdited) dropEdit(threadId, slot);
  await removeQueuedMessage(threadId, id);
  if (!isEdited) return;
  if (findQueued(threadId, id)) await unlockQueuedMessage(threadId, id);
  useStore.getState().forgetReleasedEdit(id);
}

/**
 * Keeps the thread's composer and its queue in step:
 * - Messages that could not be sent while a queued one was being edited come back.
 * - An edit that another window left behind when it closed is taken over.
 * - An edit ends when its message is gone, or was saved elsewhere.
 *
 * Nothing is taken over unless the user sees the thread (`isActive`), since they may be at another window.
 */
export function useQueuedEdits(threadId: string, slot: string, isActive: boolean) {
  const loss = useStore((state) => state.lostEditByThread[threadId]);
  useEffect(() => {
    if (loss && isActive) tellLoss(threadId, slot, loss);
  }, [loss, isActive, threadId, slot]);

  const isEditing = useStore((state) => threadId in state.editByThread);
  const isWaiting = useStore((state) => messageIn(state, slot, 'waiting') !== undefined);
  useEffect(() => {
    if (isWaiting && !isEditing && !loss) useStore.setState((state) => withWaiting(state, slot));
  }, [isWaiting, isEditing, loss, slot]);

  const savedElsewhere = useStoreView(({ app, domain }) => {
    const edit = app.editByThread[threadId];
    const isFree = ({ id, locked }: QueuedMessageInfo) => id === edit?.id && !locked;
    return edit?.isLocked && selectQueuedMessages(domain, threadId).some(isFree) ? edit : null;
  });
  useEffect(() => {
    if (!savedElsewhere || !isUntouched(savedElsewhere, writtenIn(useStore.getState(), slot))) return;
    const id = dropEdit(threadId, slot);
    if (id !== null) useStore.getState().forgetReleasedEdit(id);
  }, [savedElsewhere, threadId, slot]);

  const isQueueKnown = useStoreView(({ domain }) => domain.serverQueueByThread.has(threadId));
  const isFree = useStore((state) => isActive && isQueueKnown && isComposerFree(threadId, slot, state));
  const abandonedId = useStoreView(({ app, domain }) => {
    const isAbandoned = (row: QueuedMessageInfo) => row.locked && !hasInHand(app, threadId, row.id);
    return selectQueuedMessages(domain, threadId).find(isAbandoned)?.id;
  });
  useEffect(() => {
    if (!isFree || !abandonedId) return;
    const waiting = new AbortController();
    void takeUp(threadId, slot, abandonedId, waiting.signal);
    return () => waiting.abort();
  }, [isFree, abandonedId, threadId, slot]);
}

function isComposerFree(threadId: string, slot: string, state = useStore.getState()) {
  const { editByThread, lostEditByThread, inputDrafts, attachedFilesBySlot } = state;
  const isInUse = threadId in editByThread || threadId in lostEditByThread || messageIn(state, slot, 'waiting');
  return !(isInUse || slot in inputDrafts || slot in attachedFilesBySlot);
}

function tellLoss(threadId: string, slot: string, { edit, reason }: QueuedEditLoss) {
  const { addToast, ackQueuedEditLoss } = useStore.getState();
  const { text, files } = writtenIn(useStore.getState(), slot);
  const isKnown = isUntouched(edit, { text, files });
  if (isKnown) {
    useStore.setState((state) => composerWith(state, slot, []));
    releaseFiles(files);
  }
  const description = isKnown ? undefined : 'Your text stays in the composer and will send as a new message.';
  addToast({ title: LOST_EDIT_TITLE[reason], description, type: 'info' });
  ackQueuedEditLoss(threadId);
}

async function takeUp(threadId: string, slot: string, id: string, signal: AbortSignal) {
  await takeInHand(
    threadId,
    id,
    async () => {
      // The other window may just have saved the message. The feed then says so, and this ends.
      await sleep(FEED_WAIT_MS, signal);
      const row = findQueued(threadId, id);
      if (row?.locked && isComposerFree(threadId, slot)) showEdit(threadId, slot, row, true);
    },
    signal,
  );
}
