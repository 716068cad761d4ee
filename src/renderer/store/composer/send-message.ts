import { useStore } from '../app-store';
import type { StoreView } from '../store-view';
import { storeView } from '../store-view';
import type { AttachedFile } from './attached-file';
import { saveQueuedEdit, steerTopQueuedMessage } from './queued-edits';
import { sendOrQueue } from './send-or-queue';

/** A composer, and where its messages go. */
export interface ComposerPlace {
  /** Its composer key. */
  slot: string;
  /** Null: each message starts a thread. */
  threadId: string | null;
  /** The one that such a thread will belong to; else it founds one. */
  workspaceId?: string;
}

const isReady = (file: AttachedFile) => file.kind !== 'image' || file.status === 'uploaded';

export const selectCanSend =
  (slot: string) =>
  ({ app, domain }: StoreView): boolean => {
    const files = app.attachedFiles(slot);
    const isWritten = files.length > 0 || /\S/.test(app.inputDraft(slot));
    return isWritten && files.every(isReady) && app.networkOnline && domain.notificationConnected;
  };

/**
 * Does what Enter does: what stands in the composer leaves it at once, and is sent, queued, saved as the queued message
 * that it is, or begins a goal. From an empty composer it hands the first queued message to the agent. Resolves to whether
 * the message has left; what stops it puts it back before what was written since.
 */
export async function sendWritten({ slot, threadId, workspaceId }: ComposerPlace, _options: { asGoal?: boolean } = {}) {
  const app = useStore.getState();
  const text = app.inputDraft(slot).trim();
  if (!text && app.attachedFiles(slot).length === 0) {
    if (threadId) steerTopQueuedMessage(threadId, slot);
    return false;
  }
  if (!selectCanSend(slot)(storeView())) return false;
  if (threadId && app.editingQueuedId(threadId)) {
    await saveQueuedEdit(threadId, slot);
    return true;
  }
  app.setInputDraft(slot, '');
  return threadId ? sendOrQueue(threadId, text, slot) : app.createThread(text, slot, workspaceId);
}

/** Sends what a scan has found something in, on the user's word. */
export async function sendSuspect(place: ComposerPlace) {
  dropSuspect(place.slot);
  return sendWritten(place);
}

/** The user doesn't send it: it stays in the composer. */
export function dropSuspect(slot: string) {
  useStore.getState().dropSuspect(slot);
}
