/*
 * Keeps which thread the window shows, its unsent drafts, token counts and last problem, and ties
 * them to the session's store. followSession feeds events of that store into this state until the
 * function it returns is called, which also resets the state to blank; followDesktop turns the
 * desktop's requests into calls of select and signOut. select and send go the other way and call
 * the session's actions. Null stands for a thread that is not there yet, both as selection and as
 * key of a draft.
 */
import { selectThreadMessages } from '@vorn/client-core/feed/messages-slice';
import { deriveUIThreadState, type UIThreadState } from '@vorn/client-core/feed/ui-thread-state';
import { selectQueuedMessages } from '@vorn/client-core/sending/message-queue-slice';
import type { VornState } from '@vorn/client-core/store/vorn-state';
import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { errorMessage } from '@vorn/gateway-api/http-error';
import type { TrayAction } from '@vorn/shared/bridge-records';
import { create } from 'zustand';
import { currentRuntime, vornStore } from '../store/session/running-session';
import { bindShownThreads } from '../store/session/shown-threads';
import { signOut } from './session';

/** What the window knows besides the session's store. */
interface Desk {
  /** Null: the next message starts a thread. */
  selected: string | null;
  /** What is written and not sent, by thread. */
  drafts: ReadonlyMap<string | null, string>;
  /** Output tokens of the running step, by thread. */
  tokens: ReadonlyMap<string, number>;
  /** What failed last. */
  problem: string | null;
}

/**
 * Serves as the reset value too, so its maps must not be changed in place; each update copies
 * them, or one session's drafts would show up in the next.
 */
const blank: Desk = { selected: null, drafts: new Map(), tokens: new Map(), problem: null };

export const useDesk = create<Desk>(() => blank);
const { getState: get, setState: set } = useDesk;

/** The running session's actions. */
export const act = () => vornStore().getState();

/** Takes in what the session's store tells. Returns what ends that. */
export function followSession({ events }: VornStore): () => void {
  const isSelected = (threadId: string) => get().selected === threadId;
  const leave = ({ threadIds }: { threadIds: string[] }) => {
    if (threadIds.some(isSelected)) select(null);
  };
  const acknowledge = () => {
    const { selected } = get();
    if (selected) void act().acknowledgeThreadNotifications(selected);
  };
  const stops = [
    events.on('threadCreated', ({ threadId }) => set({ selected: threadId })),
    events.on('threadDeleted', leave),
    events.on('threadRemotelyArchived', leave),
    events.on('tokenProgress', ({ threadId, tokens }) =>
      set((desk) => ({ tokens: new Map(desk.tokens).set(threadId, tokens) })),
    ),
    events.on('opFailed', ({ message, error }) => set({ problem: errorMessage(error, message) })),
    events.on('sendFailed', ({ threadId, kind, message, error }) => {
      set({ problem: errorMessage(error, message) });
      // Goes back to the new thread, whose draft is where send puts a prompt back when nothing is
      // selected.
      if (kind === 'create' && isSelected(threadId)) select(null);
    }),
  ];
  bindShownThreads({
    // Null becomes an empty list and t1 becomes [t1], since flat drops the inner empty array.
    pinned: () => [get().selected ?? []].flat(),
    visible: () => (document.hasFocus() ? get().selected : null),
  });
  // select acknowledges at once, but notifications that come while the window is in the background
  // wait for its next focus.
  addEventListener('focus', acknowledge);
  return () => {
    removeEventListener('focus', acknowledge);
    for (const stop of stops) stop();
    set(blank);
  };
}

/** Does what the application's menu, its tray and its notifications ask of the window. Returns what ends that. */
export function followDesktop(): () => void {
  const obey = (action: TrayAction) => {
    if (action.type === 'open-thread') select(action.id);
    if (action.type === 'new-thread') select(null);
  };
  const removals = [
    desktopBridge.onMenuNewThread(() => select(null)),
    desktopBridge.onMenuSignOut(() => void signOut()),
    desktopBridge.onTrayAction(obey),
    desktopBridge.onSystemNotificationClicked(({ threadId }) => select(threadId)),
  ];
  void desktopBridge.takePendingTrayActions().then((actions) => actions.forEach(obey));
  return () => removals.forEach((remove) => void remove());
}

export function select(threadId: string | null) {
  const { selected } = get();
  set({ selected: threadId });
  if (selected) act().closeThread(selected);
  if (!threadId) return;
  void act().openThread(threadId);
  void act().acknowledgeThreadNotifications(threadId);
}

export function selectThreadState(state: VornState, threadId: string, tokens = 0): UIThreadState {
  return deriveUIThreadState(
    findThreadById(state, threadId)?.status,
    state.pendingPromptsByThread.get(threadId) ?? null,
    selectThreadMessages(state, threadId),
    tokens,
    state.outgoingAskByThread.get(threadId) ?? null,
  );
}

export function write(threadId: string | null, text: string) {
  // Selectors compare by identity, so a change inside the old map would not redraw anything.
  set(({ drafts }) => ({ drafts: new Map(drafts).set(threadId, text) }));
}

/** Sends what is written for the selected thread. What can't be sent comes back, before what was written since. */
export async function send() {
  const { selected, drafts } = get();
  const prompt = drafts.get(selected)?.trim();
  if (!prompt) return;
  // Emptied before the wait, so that a second Enter finds nothing to send and text typed meanwhile
  // survives.
  write(selected, '');
  set({ problem: null });

  const runtime = currentRuntime();
  const draft = { prompt, files: [], attachments: [], imageBlobs: [] };
  const isSent = selected
    ? await act().continueThread(selected, { ...draft, queued: isBusy(selected) })
    : await act().createThread({ ...draft, modelId: null });
  // A different runtime means that another session has begun, whose drafts must not receive this
  // prompt.
  if (isSent || currentRuntime() !== runtime) return;
  // A thread that is gone by now can't hold a draft, so the prompt moves to the null key. With
  // prompt a, and b typed since, the draft becomes a, a line break and b; an empty draft adds no
  // line break.
  const place = selected && findThreadById(act(), selected) ? selected : null;
  write(place, [prompt, get().drafts.get(place)].filter(Boolean).join('\n'));
}

function isBusy(threadId: string) {
  // A stopped thread with messages still waiting counts as busy, so that a new one lines up behind
  // them.
  return selectThreadState(act(), threadId).type !== 'stopped' || selectQueuedMessages(act(), threadId).length > 0;
}
