import { selectThreadFeedConnected } from '@vorn/client-core/feed/messages-slice';
import { isUIThreadStateActive } from '@vorn/client-core/feed/ui-thread-state';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import { isGoalLive } from '@vorn/gateway-api/goals';
import { useStore } from '../app-store';
import { withoutKey } from '../collections';
import { selectConnectionStatus } from '../gateway/connection-status-slice';
import { holdWindowFor } from '../leaving/awaited-saves';
import { currentRuntime, vornStore } from '../session/running-session';
import type { SessionRuntime } from '../session/session-runtime';
import { isSameUser } from '../sign-in/same-user';
import { type StoreView, storeView } from '../store-view';
import { selectUIThreadStateFor } from '../threads/thread-activity';
import { releaseFiles } from './attached-files';
import { isReady } from './composer-file';
import { selectComposerModelId } from './composer-model-slice';
import { buildServerFile } from './composer-payload';
import { failedMessageIn, type SentMessage, withFailedMessages, withoutFailedMessage } from './failed-sends';
import { hasItsFiles, type LeavingEdit } from './queue-editor-slice';
import { refusedByQuota } from './quota-gate';
import { containsSecret } from './secrets/contains-secret';
import { composerAtHand, composerWith, hasContent, writtenIn } from './written';

/** A composer, and where its messages go. */
export interface ComposerPlace {
  /** Its composer key. */
  slot: string;
  /** Null: each message starts a thread. */
  threadId: string | null;
  /** The workspace of such a thread. Without it, the thread gets its own. */
  workspaceId?: string;
}

/** A message that has left its composer. What the user does afterwards changes neither the message nor where it goes. */
interface Outgoing extends SentMessage, ComposerPlace {
  runtime: SessionRuntime | null;
  /** Whether the text becomes the thread's goal. */
  asGoal: boolean;
  /** The edit of a queued message, if this is its new text. */
  edit: LeavingEdit | null;
}

/** Whether the latest message of each composer may leave. Later messages wait for this, and so keep their order. */
const lastChecks = new Map<string, Promise<boolean>>();
let sentMessages = 0;

const isEmpty = (app: StoreView['app'], slot: string) => !hasContent(writtenIn(app, slot));

export const selectCanSend =
  (slot: string) =>
  (view: StoreView): boolean =>
    !isEmpty(view.app, slot) &&
    view.app.attachedFiles(slot).every(isReady) &&
    !mayHaveArrived(view, slot) &&
    selectConnectionStatus(view, threadIdFromComposerKey(slot)) === 'connected';

/**
 * Whether the gateway may have a message that is back in the composer. Nobody has asked for it if the sign-in ran out
 * while it was on its way. What has arrived leaves the composer once the thread, or the list of threads, has been read.
 */
function mayHaveArrived({ app, domain }: StoreView, slot: string): boolean {
  const wasOnItsWay = app.failedMessagesBySlot[slot]?.some(({ clientEventId }) => clientEventId !== undefined);
  if (!wasOnItsWay) return false;
  const threadId = threadIdFromComposerKey(slot);
  if (threadId === null) return !domain.threadsSynced;
  return !(selectThreadFeedConnected(domain, threadId) && domain.messagesByThread.has(threadId));
}

/**
 * Does what Enter does. What is in the composer leaves it at once, and is sent, queued, saved as the queued message
 * that was being edited, or made a goal. If the composer is empty, the first queued message is handed to the agent.
 * Resolves to whether the message has left. One that is stopped comes back, in front of what was written since.
 */
export async function sendWritten(place: ComposerPlace, { asGoal = false } = {}): Promise<boolean> {
  const { slot, threadId } = place;
  if (threadId) steerTopQueuedMessage(threadId, slot);
  if (!selectCanSend(slot)(storeView())) return false;
  return send(takeOut(place, asGoal));
}

/** Sends a message in which a scan has found a secret, after the user has confirmed it. */
export async function sendSuspect(place: ComposerPlace): Promise<boolean> {
  const { slot, threadId } = place;
  const app = useStore.getState();
  const suspect = app.suspectBySlot[slot];
  if (!suspect) return false;
  dropSuspect(slot);
  const { editId, asGoal } = suspect;
  const again = { ...place, ...suspect, before: app, runtime: currentRuntime() };
  if (editId !== null) {
    if (threadId !== null && app.editingQueuedId(threadId) === editId) return send(takeOut(place, asGoal), true);
    // The composer has other text by now.
    const waiting = app.leavingEdits[editId];
    if (!waiting?.hasFailed) return false;
    const edit = { ...waiting, hasFailed: false };
    useStore.setState({ leavingEdits: { ...app.leavingEdits, [editId]: edit } });
    return send({ ...again, edit }, true);
  }
  const others = withoutFailedMessage(app, slot, suspect);
  if (!others) return sendWritten(place, { asGoal });
  useStore.setState(others);
  return send({ ...again, edit: null }, true);
}

/** Called when the user decides not to send it. It stays in the composer. */
export const dropSuspect = (slot: string) =>
  useStore.setState(({ suspectBySlot }) => ({ suspectBySlot: withoutKey(suspectBySlot, slot) }));

/** If the composer is empty, hands the first queued message to the agent's running turn. Returns whether it did. */
export function steerTopQueuedMessage(threadId: string, slot: string): boolean {
  const app = useStore.getState();
  // While a message is being checked, a second Enter is not meant for the queue.
  if (!isEmpty(app, slot) || lastChecks.has(slot) || app.editingQueuedId(threadId)) return false;
  const { getState } = vornStore();
  const first = selectQueuedMessages(getState(), threadId).find(({ state }) => state === 'queued');
  if (first) void getState().steerQueuedMessage(threadId, first.id);
  return first !== undefined;
}

function takeOut(place: ComposerPlace, asGoal: boolean): Outgoing {
  const { slot, threadId } = place;
  const before = useStore.getState();
  const { text, files } = writtenIn(before, slot);
  const edit = threadId && before.endQueuedEdit(threadId, true);
  useStore.setState((state) => ({
    ...composerWith(state, slot, []),
    failedMessagesBySlot: withoutKey(state.failedMessagesBySlot, slot),
  }));
  const { clientEventId, newThreadId } = failedMessageIn(before, slot) ?? {};
  const message = { text: text.trim(), files, order: ++sentMessages, before, clientEventId, newThreadId };
  return { ...place, ...message, runtime: currentRuntime(), asGoal, edit: edit || null };
}

function send(message: Outgoing, isConfirmed = false): Promise<boolean> {
  const { text, threadId, slot } = message;
  const sending = checkAndSend(message, isConfirmed);
  void holdWindowFor(sending, { text, threadId, slot });
  return sending;
}

async function checkAndSend(message: Outgoing, isConfirmed: boolean): Promise<boolean> {
  const { slot, files } = message;
  const check = mayLeave(message, isConfirmed, lastChecks.get(slot));
  lastChecks.set(slot, check);
  const isAllowed = await check;
  const sending = isAllowed && handOver(message);
  if (lastChecks.get(slot) === check) lastChecks.delete(slot);
  const isSent = await sending;
  if (isSent) releaseFiles(files);
  return isSent;
}

/** Returns whether the message may be sent. If not, the user has been told why, and the message is back in its composer. */
async function mayLeave(message: Outgoing, isConfirmed: boolean, previous?: Promise<boolean>): Promise<boolean> {
  await previous;
  const hasEnded = () => currentRuntime() !== message.runtime;
  const isSuspect = !isConfirmed && (await seemsSecret(message));
  const isStopped =
    isSuspect ||
    hasEnded() ||
    (await isRefused(message)) ||
    hasEnded() ||
    !(await beginGoal(message)) ||
    hasEnded() ||
    (!isConfirmed && isEarlierBack(message));
  if (isStopped) putBack(message, isSuspect);
  return !isStopped;
}

/** Whether an earlier message has come back since this one left. */
function isEarlierBack(message: Outgoing): boolean {
  const app = useStore.getState();
  const back = app.failedMessagesBySlot[composerAtHand(app, placeOf(message).slot)] ?? [];
  return message.edit === null && back.some(({ order }) => order < message.order);
}

async function seemsSecret({ text, files }: Outgoing): Promise<boolean> {
  const texts = files.map((file) => (file.kind === 'paste' ? file.text : ''));
  try {
    return await containsSecret([text, ...texts].join('\n'));
  } catch (error) {
    console.warn('[composer] could not look for secrets', error);
    return false;
  }
}

async function isRefused({ slot, threadId, before }: Outgoing): Promise<boolean> {
  const refusal = await refusedByQuota(selectComposerModelId({ ...storeView(), app: before }, slot, threadId));
  if (refusal) useStore.getState().addToast({ ...refusal, type: 'error' });
  return refusal !== null;
}

/** Returns false when the message should have become a goal, and could not. */
async function beginGoal({ asGoal, threadId, text }: Outgoing): Promise<boolean> {
  if (!(asGoal && threadId && text)) return true;
  const { goalForThread, createGoal } = vornStore().getState();
  // The goal may exist already, if only the message could not be sent before.
  return isGoalLive(goalForThread(threadId)) || createGoal(threadId, text);
}

/** Returns where the message goes: if a thread was started from its composer meanwhile, to that thread. */
function placeOf({ slot, threadId, workspaceId, before }: Outgoing): ComposerPlace {
  const started = useStore.getState().startedFromSlot[slot];
  if (!started || started === before.startedFromSlot[slot]) return { slot, threadId, workspaceId };
  return { slot: started, threadId: threadIdFromComposerKey(started) };
}

function putBack(outgoing: Outgoing, isSuspect: boolean) {
  const { text, files, order, before, asGoal, edit, clientEventId, newThreadId } = outgoing;
  const app = useStore.getState();
  if (!isSameUser(app, before)) return releaseFiles(files);
  const key = composerAtHand(app, placeOf(outgoing).slot);
  const message = { text, files, order, clientEventId, newThreadId };
  if (edit) app.settleQueuedEdit(edit, false);
  else useStore.setState((state) => withFailedMessages(state, key, [message]));
  if (!isSuspect) return;
  const suspect = { ...message, asGoal, editId: edit?.id ?? null };
  // The user is asked about one message at a time. They are asked about another one when they send it again.
  useStore.setState(({ suspectBySlot }) => ({ suspectBySlot: { [key]: suspect, ...suspectBySlot } }));
}

/** Sends, queues or saves the message. It is on its way, or in the queue, as soon as this returns its promise. */
async function handOver(message: Outgoing): Promise<boolean> {
  const { slot, threadId, workspaceId } = placeOf(message);
  const { createThread, continueThread } = useStore.getState();
  const { clientEventId } = message;
  if (message.edit) return saveEdit(message.edit, message);
  if (threadId !== null) return continueThread(threadId, message, slot, { clientEventId, queued: isBusy(threadId) });
  return createThread(message, slot, workspaceId);
}

/** Whether a message must be queued, because the agent works or other messages are queued. */
function isBusy(threadId: string): boolean {
  const view = storeView();
  return (
    isUIThreadStateActive(selectUIThreadStateFor(threadId)(view)) ||
    selectQueuedMessages(view.domain, threadId).length > 0
  );
}

/** Saves an edited message. If that fails, the edit comes back as soon as the composer is free. */
async function saveEdit(edit: LeavingEdit, { text, files }: SentMessage): Promise<boolean> {
  const { leavingEdits, settleQueuedEdit } = useStore.getState();
  if (leavingEdits[edit.id] !== edit) return false; // it is being edited anew
  // A list of files would delete those that the composer can't show.
  const changed = hasItsFiles(edit, files) ? undefined : files.map(buildServerFile);
  const isSaved = await vornStore().getState().editQueuedMessage(edit.threadId, edit.id, text, changed);
  settleQueuedEdit(edit, isSaved);
  return isSaved;
}
