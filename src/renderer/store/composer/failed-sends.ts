import { areSame } from '@vorn/client-core/store/are-same';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import type { TabPage } from '../navigation/pages';
import {
  createTab,
  NEW_WORKSPACE,
  pruneTab,
  selectedTab,
  showsThread,
  type Tab,
  type TabGroup,
} from '../navigation/tab';
import { allGroups, withGroups } from '../navigation/tab-groups';
import type { ComposerFile } from './composer-file';
import { composerWith, textOfParts, type Written, writtenIn } from './written';

export interface FailedMessage extends Written {
  /** The number of the message among all that this window has sent. */
  order: number;
  /** The id under which it was sent, and may still arrive. With the same id, the gateway takes it only once. */
  clientEventId?: string;
  /** The thread that it was to start. */
  newThreadId?: string;
}

/** A message that has left its composer. Later changes in the window don't affect it. */
export interface SentMessage extends FailedMessage {
  /** The window's state at that time, with its tab, project and models. */
  before: AppState;
}

interface FailedThread {
  id: string;
  /** Absent for a thread that should have got its own workspace. The side panel was closed for it. */
  workspaceId: string | undefined;
  /** The window as it was when the thread was sent. */
  before: AppState;
}

/** Removes a thread that could not be started from all tabs. If it is in view, the user returns to where they wrote it. */
export function leaveFailedThread(
  state: AppState,
  { id: threadId, workspaceId, before }: FailedThread,
  isFailed: (threadId: string) => boolean,
): Partial<AppState> {
  const isAlive = (page: TabPage) => {
    const id = page.type === 'thread' ? page.id : page.workspaceId;
    return id === undefined || !isFailed(id);
  };
  const origin = selectedTab(before);

  const restore = (tab: Tab): Tab => {
    // Where each workspace has its own tabs, the thread has replaced the whole history of its tab.
    const isReplaced = state.workspaceScopedTabs && tab.id === origin?.id && !isAlive(tab.page);
    const known = isReplaced ? origin : tab;
    return pruneTab(known, isAlive) ?? tabBefore(known, isAlive);
  };
  // The tab group of drafts was renamed to the thread's, and there may be a new one by now.
  const restoreKey = (key: string) => (key === threadId ? NEW_WORKSPACE : key);
  const groups: Record<string, TabGroup> = {};
  for (const [key, { tabs, selectedTabId }] of Object.entries(allGroups(state))) {
    const earlier = groups[restoreKey(key)]?.tabs ?? [];
    groups[restoreKey(key)] = { tabs: [...earlier, ...tabs.map(restore)], selectedTabId };
  }

  const selected = selectedTab(state);
  const isInView = state.appView === null && selected?.id === origin?.id && selected && showsThread(selected, threadId);
  const restored = withGroups({ ...state, activeTabGroupKey: restoreKey(state.activeTabGroupKey) }, groups);
  const page = selectedTab(restored)?.page;
  return {
    ...restored,
    ...(state.currentThreadId === threadId && { currentThreadId: page?.type === 'thread' ? page.id : null }),
    ...(isInView && {
      appView: before.appView,
      sidePanelOpen: state.sidePanelOpen || (!workspaceId && before.sidePanelOpen),
      chatComposerFocusGeneration: state.chatComposerFocusGeneration + 1,
    }),
  };
}

/** Returns the tab with the page that it showed before, or else with a draft. */
function tabBefore({ id, historyStack, historyIndex }: Tab, isAlive: (page: TabPage) => boolean): Tab {
  const past = historyStack.slice(0, historyIndex).filter(isAlive);
  const page = past.at(-1);
  return page ? { id, page, historyStack: past, historyIndex: past.length - 1 } : { ...createTab(), id };
}

/** Whether a queued message is being edited in the composer. */
const isEditedIn = ({ editByThread, lostEditByThread }: AppState, key: string) =>
  [editByThread, lostEditByThread].some((edits) =>
    Object.keys(edits).some((threadId) => makeComposerKey('thread', null, threadId) === key),
  );

/**
 * Returns the composer with messages that could not be sent, in their order. What was written since follows them,
 * beginning with `since`. While a queued message is being edited there, they wait until it has left.
 */
export function withFailedMessages(
  state: AppState,
  key: string,
  messages: readonly FailedMessage[],
  ...since: Written[]
): Partial<AppState> {
  // Without `before`, which would keep a whole state in memory.
  const back = messages.map(({ text, files, order, clientEventId, newThreadId }) => ({
    text,
    files,
    order,
    clientEventId,
    newThreadId,
  }));
  if (isEditedIn(state, key)) {
    const held = [...(state.heldMessagesBySlot[key] ?? []), ...back];
    return { heldMessagesBySlot: { ...state.heldMessagesBySlot, [key]: held } };
  }
  const { failed, rest } = partsOf(writtenIn(state, key), state.failedMessagesBySlot[key] ?? []);
  const all = [...failed, ...back].sort((a, b) => a.order - b.order);
  return {
    ...composerWith(state, key, [...all, ...since, rest]),
    failedMessagesBySlot: { ...state.failedMessagesBySlot, [key]: all },
  };
}

/** Returns the composer without a message that had come back, or null if somebody has changed that message. */
export function withoutFailedMessage(state: AppState, key: string, message: FailedMessage): Partial<AppState> | null {
  const isMessage = ({ order, text }: FailedMessage) => order === message.order && text === message.text;
  const isOther = (other: FailedMessage) => !isMessage(other);
  const held = state.heldMessagesBySlot[key] ?? [];
  if (held.some(isMessage)) {
    return { heldMessagesBySlot: { ...state.heldMessagesBySlot, [key]: held.filter(isOther) } };
  }
  const failed = state.failedMessagesBySlot[key] ?? [];
  const index = failed.findIndex(isMessage);
  const { text, files } = writtenIn(state, key);
  const [earlier, all] = [failed.slice(0, index), failed.slice(0, index + 1)].map(textOfParts);
  if (index < 0 || earlier === undefined || all === undefined || !text.startsWith(all)) return null;
  const isOtherFile = ({ id }: ComposerFile) => !message.files.some((file) => file.id === id);
  // Somebody may have gone on writing right behind it.
  const rest = { text: text.slice(all.length).trimStart(), files: files.filter(isOtherFile) };
  return {
    ...composerWith(state, key, [{ text: earlier, files: [] }, rest]),
    failedMessagesBySlot: { ...state.failedMessagesBySlot, [key]: failed.filter(isOther) },
  };
}

/** Returns the thread's composer with an answer whose question is gone, after its present content. */
export function withLeftOverAnswer(state: AppState, threadId: string, text: string): Partial<AppState> {
  const key = makeComposerKey('thread', null, threadId);
  const answer = { text, files: [] };
  if (isEditedIn(state, key)) return withFailedMessages(state, key, [{ ...answer, order: 0 }]);
  return composerWith(state, key, [writtenIn(state, key), answer]);
}

/** Returns the composer without such an answer, once its question is back. An answer that was changed since stays. */
export function withoutLeftOverAnswer(state: AppState, threadId: string, answer: string): Partial<AppState> {
  const key = makeComposerKey('thread', null, threadId);
  if (isEditedIn(state, key)) return withoutFailedMessage(state, key, { text: answer, files: [], order: 0 }) ?? {};
  const { text, files } = writtenIn(state, key);
  if (text !== answer && !text.endsWith(`\n\n${answer}`)) return {};
  return composerWith(state, key, [{ text: text.slice(0, -answer.length).replace(/\n\n$/, ''), files }]);
}

/** Returns the message that came back to the composer, if the composer has just that. */
export function failedMessageIn(state: AppState, key: string): FailedMessage | undefined {
  const [failed, another] = state.failedMessagesBySlot[key] ?? [];
  const { text, files } = writtenIn(state, key);
  const isSame = text.trim() === failed?.text && areSame(files, failed.files);
  return isSame && !another ? failed : undefined;
}

/** Separates messages that came back from what was written after them. Once they are changed, all counts as one. */
function partsOf(written: Written, failed: readonly FailedMessage[]): { failed: FailedMessage[]; rest: Written } {
  const last = failed.at(-1);
  if (!last) return { failed: [], rest: written };
  const text = textOfParts(failed);
  const head = text && `${text}\n\n`;
  if (!`${written.text}\n\n`.startsWith(head)) {
    return { failed: [{ ...written, order: last.order }], rest: { text: '', files: [] } };
  }
  // Each file as it is now: its preview may have come since.
  const filesOf = ({ files }: Written) => written.files.filter(({ id }) => files.some((file) => file.id === id));
  const parts = failed.map((part) => ({ ...part, files: filesOf(part) }));
  const isRest = (file: ComposerFile) => !parts.some(({ files }) => files.includes(file));
  return { failed: parts, rest: { text: written.text.slice(head.length), files: written.files.filter(isRest) } };
}
