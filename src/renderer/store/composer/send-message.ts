import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import { makeComposerKey, threadIdFromComposerKey } from '@vorn/gateway-api/composer-key';
import { isGoalLive } from '@vorn/gateway-api/goals';
import { useStore } from '../app-store';
import { withoutKey } from '../collections';
import { selectConnectionStatus } from '../gateway/connection-status-slice';
import { currentRuntime, vornStore } from '../session/running-session';
import type { SessionRuntime } from '../session/session-runtime';
import { type StoreView, storeView } from '../store-view';
import { selectUIThreadStateFor } from '../threads/ui-thread-state';
import { isReady } from './attached-file';
import { selectComposerModelId } from './composer-model';
import { buildServerFile } from './composer-payload';
import {
  composerAtHand,
  composerWith,
  type SentMessage,
  withFailedMessages,
  withoutFailedMessage,
  writtenIn,
} from './failed-sends';
import { releaseFiles } from './image-uploads';
import { hasItsFiles, type LeavingEdit } from './queue-editor-slice';
import { refusedByQuota } from './quota-gate';
import { containsSecret } from './secrets/contains-secret';

/** A composer, and where its messages go. */
export interface ComposerPlace {
  /** Its composer key. */
  slot: string;
  /** Null: each message starts a thread. */
  threadId: string | null;
  /** The one that such a thread will belong to; else it founds one. */
  workspaceId?: string;
}

/** A message that has left its composer. Whatever the user does meanwhile, this is what is sent, and there. */
interface Outgoing extends SentMessage, ComposerPlace {
  runtime: SessionRuntime | null;
  /** The thread's agent is to work towards it. */
  asGoal: boolean;
  /** It is the new text of a queued message. */
  edit: LeavingEdit | null;
}

/** By composer: whether its latest message may leave. Those after it wait for the answer, and so keep their order. */
const lastChecks = new Map<string, Promise<boolean>>();
/** By composer, the thread that was started there: what was sent there since, and is still being looked at, goes on in it. */
const startedThreads = new Map<string, Pick<Outgoing, 'runtime'> & { id: string }>();
let sentMessages = 0;

const isEmpty = ({ inputDrafts, attachedFilesBySlot }: StoreView['app'], slot: string) =>
  !(attachedFilesBySlot[slot]?.length || /\S/.test(inputDrafts[slot] ?? ''));

export const selectCanSend =
  (slot: string) =>
  (view: StoreView): boolean =>
    !isEmpty(view.app, slot) &&
    view.app.attachedFiles(slot).every(isReady) &&
    selectConnectionStatus(view, threadIdFromComposerKey(slot)) === 'connected';

/**
 * Does what Enter does: what stands in the composer leaves it at once, and is sent, queued, saved as the queued message
 * that it is, or begins a goal. From an empty composer it hands the first queued message to the agent. Resolves to whether
 * the message has left; what stops it puts it back before what was written since.
 */
export async function sendWritten(place: ComposerPlace, { asGoal = false } = {}): Promise<boolean> {
  const { slot, threadId } = place;
  if (threadId) steerTopQueuedMessage(threadId, slot);
  if (!selectCanSend(slot)(storeView())) return false;
  return send(takeOut(place, asGoal));
}

/** Sends, on the user's word, what a scan has found something in. */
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
    // Other text stands in its place.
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

/** The user doesn't send it: it stays in the composer. */
export const dropSuspect = (slot: string) =>
  useStore.setState(({ suspectBySlot }) => ({ suspectBySlot: withoutKey(suspectBySlot, slot) }));

/** From an empty composer, hands the first message that waits to the agent's running turn. Returns whether it did. */
export function steerTopQueuedMessage(threadId: string, slot: string): boolean {
  const app = useStore.getState();
  // A second Enter is not meant for the queue while the first is at work.
  if (!isEmpty(app, slot) || lastChecks.has(slot) || app.editingQueuedId(threadId)) return false;
  const { getState } = vornStore();
  const first = selectQueuedMessages(getState(), threadId).find(({ state, locked }) => state === 'queued' && !locked);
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
  const message = { text: text.trim(), files, order: ++sentMessages, before };
  return { ...place, ...message, runtime: currentRuntime(), asGoal, edit: edit || null };
}

async function send(message: Outgoing, isConfirmed = false): Promise<boolean> {
  const { slot, files } = message;
  const check = mayLeave(message, isConfirmed, lastChecks.get(slot));
  lastChecks.set(slot, check);
  const isAllowed = await check;
  const sending = isAllowed && handOver(message);
  if (lastChecks.get(slot) === check) {
    lastChecks.delete(slot);
    startedThreads.delete(slot);
  }
  const isSent = await sending;
  if (isSent) releaseFiles(files);
  return isSent;
}

/** What stops the message has told the user why, and put it back. */
async function mayLeave(message: Outgoing, isConfirmed: boolean, previous?: Promise<boolean>): Promise<boolean> {
  await previous;
  const hasEnded = () => currentRuntime() !== message.runtime;
  const isSuspect = !isConfirmed && (await seemsSecret(message));
  const isStopped =
    isSuspect || hasEnded() || (await isRefused(message)) || hasEnded() || !(await beginGoal(message)) || hasEnded();
  if (isStopped) putBack(message, isSuspect);
  return !isStopped;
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
  // It may have begun before, and only the message could not be sent.
  return isGoalLive(goalForThread(threadId)) || createGoal(threadId, text);
}

/** Where the message goes by now. */
function placeOf({ slot, threadId, workspaceId, runtime }: Outgoing): ComposerPlace {
  const started = startedThreads.get(slot);
  // Another user may have signed in since.
  if (!started || started.runtime !== runtime) return { slot, threadId, workspaceId };
  return { slot: makeComposerKey('thread', null, started.id), threadId: started.id };
}

function putBack(outgoing: Outgoing, isSuspect: boolean) {
  const { text, files, order, before, asGoal, edit } = outgoing;
  const app = useStore.getState();
  // Nobody finds what another user wrote.
  if (app.sidebarScopeKey !== before.sidebarScopeKey) return releaseFiles(files);
  const key = composerAtHand(app, placeOf(outgoing).slot);
  const message = { text, files, order };
  if (edit) app.settleQueuedEdit(edit, false);
  else useStore.setState((state) => withFailedMessages(state, key, [message]));
  if (!isSuspect) return;
  const suspect = { ...message, asGoal, editId: edit?.id ?? null };
  // The user is asked about one at a time. Another one asks when it is sent again.
  useStore.setState(({ suspectBySlot }) => ({ suspectBySlot: { [key]: suspect, ...suspectBySlot } }));
}

/** The message is on its way, or in the queue, when this returns. */
async function handOver(message: Outgoing): Promise<boolean> {
  const { slot, threadId, workspaceId } = placeOf(message);
  const { createThread, continueThread } = useStore.getState();
  if (message.edit) return saveEdit(message.edit, message);
  if (threadId !== null) return continueThread(threadId, message, slot, { queued: isBusy(threadId) });
  const stopListening = vornStore().events.on('threadCreated', (created) =>
    startedThreads.set(slot, { id: created.threadId, runtime: message.runtime }),
  );
  const creation = createThread(message, slot, workspaceId);
  stopListening();
  return creation;
}

/** Messages wait while the agent works, or while others do. */
function isBusy(threadId: string): boolean {
  const view = storeView();
  return (
    selectUIThreadStateFor(threadId)(view).type !== 'stopped' || selectQueuedMessages(view.domain, threadId).length > 0
  );
}

/** Should it fail, the edit comes back as soon as nothing else stands in the composer. */
async function saveEdit(edit: LeavingEdit, { text, files }: SentMessage): Promise<boolean> {
  const { leavingEdits, settleQueuedEdit } = useStore.getState();
  if (leavingEdits[edit.id] !== edit) return false; // it is being edited anew
  // Naming the files would delete those that the composer can't show.
  const changed = hasItsFiles(edit, files) ? undefined : files.map(buildServerFile);
  const isSaved = await vornStore().getState().editQueuedMessage(edit.threadId, edit.id, text, changed);
  settleQueuedEdit(edit, isSaved);
  return isSaved;
}
