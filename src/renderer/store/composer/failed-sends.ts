import { makeComposerKey, scopeFromComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import { withoutKey } from '../collections';
import type { TabPage } from '../navigation/pages';
import { createTab, NEW_WORKSPACE, pruneTab, selectedTab, type Tab, type TabGroup } from '../navigation/tab';
import { allGroups, withGroups } from '../navigation/tab-groups';
import type { AttachedFile } from './attached-file';

export interface Written {
  text: string;
  files: readonly AttachedFile[];
}

export interface FailedMessage extends Written {
  /** Counts the window's messages as they were sent. */
  order: number;
}

/** What has left its composer. Nothing that happens in the window since is part of it. */
export interface SentMessage extends FailedMessage {
  /** The window as it was then, with its tab, its project and its models. */
  before: AppState;
}

interface FailedThread {
  id: string;
  /** Absent: it was to have a workspace of its own, so the side panel closed for it. */
  workspaceId: string | undefined;
  /** The window as it was when the thread was sent. */
  before: AppState;
}

/** Takes a thread that could not be started out of all tabs. Whoever still looks at it is back where they wrote it. */
export function leaveFailedThread(
  state: AppState,
  { id: threadId, workspaceId, before }: FailedThread,
  isFailed: (threadId: string) => boolean,
): Partial<AppState> {
  const isAlive = (page: TabPage) => {
    const id = page.type === 'thread' ? page.id : page.workspaceId;
    return id === undefined || !isFailed(id);
  };
  const showsThread = ({ page }: Tab) => page.type === 'thread' && page.id === threadId;
  const origin = selectedTab(before);

  const restore = (tab: Tab): Tab => {
    // Among the tabs of workspaces, the thread has taken the place of all that its tab had shown.
    const isReplaced = state.workspaceScopedTabs && tab.id === origin?.id && !isAlive(tab.page);
    const known = isReplaced ? origin : tab;
    return pruneTab(known, isAlive) ?? tabBefore(known, isAlive);
  };
  // The group of drafts took the name of the thread, and may have got a successor since.
  const restoreKey = (key: string) => (key === threadId ? NEW_WORKSPACE : key);
  const groups: Record<string, TabGroup> = {};
  for (const [key, { tabs, selectedTabId }] of Object.entries(allGroups(state))) {
    const earlier = groups[restoreKey(key)]?.tabs ?? [];
    groups[restoreKey(key)] = { tabs: [...earlier, ...tabs.map(restore)], selectedTabId };
  }

  const selected = selectedTab(state);
  const isInView = state.appView === null && selected?.id === origin?.id && selected && showsThread(selected);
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

/** The tab at what it showed before the page that is gone, or else at a draft. */
function tabBefore({ id, historyStack, historyIndex }: Tab, isAlive: (page: TabPage) => boolean): Tab {
  const past = historyStack.slice(0, historyIndex).filter(isAlive);
  const page = past.at(-1);
  return page ? { id, page, historyStack: past, historyIndex: past.length - 1 } : { ...createTab(), id };
}

/** The composer itself, or that of Home when its tab is closed or shows something else. */
export function composerAtHand(state: AppState, key: string): string {
  const tabs = Object.values(allGroups(state)).flatMap((group) => group.tabs);
  const isThere = tabs.some(({ id, page }) => page.type === 'newThread' && makeComposerKey('newThread', id) === key);
  return isThere || scopeFromComposerKey(key) !== 'newThread' ? key : makeComposerKey('home', null);
}

const joinTexts = (parts: readonly Written[]) => parts.flatMap((part) => part.text || []).join('\n\n');

export const writtenIn = ({ inputDrafts, attachedFilesBySlot }: AppState, key: string): Written => ({
  text: inputDrafts[key] ?? '',
  files: attachedFilesBySlot[key] ?? [],
});

/** Whether a queued message stands in the composer to be edited. */
const isEditedIn = ({ editByThread, lostEditByThread }: AppState, key: string) =>
  [editByThread, lostEditByThread].some((edits) =>
    Object.keys(edits).some((threadId) => makeComposerKey('thread', null, threadId) === key),
  );

/**
 * The composer with messages that could not be sent, in the order in which they were. What was written since stands
 * behind them, beginning with `since`. A queued message that is being edited there must not become one with them: they
 * wait until it has left.
 */
export function withFailedMessages(
  state: AppState,
  key: string,
  messages: readonly FailedMessage[],
  ...since: Written[]
): Partial<AppState> {
  const back = messages.map(({ text, files, order }) => ({ text, files, order })); // and no earlier state of the window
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

/** The composer without a message that came back, or null once that can't be told from the rest any more. */
export function withoutFailedMessage(state: AppState, key: string, message: FailedMessage): Partial<AppState> | null {
  const isMessage = ({ order, text }: FailedMessage) => order === message.order && text === message.text;
  const isOther = (other: FailedMessage) => !isMessage(other);
  const held = state.heldMessagesBySlot[key] ?? [];
  if (held.some(isMessage)) {
    return { heldMessagesBySlot: { ...state.heldMessagesBySlot, [key]: held.filter(isOther) } };
  }
  const { failed, rest } = partsOf(writtenIn(state, key), state.failedMessagesBySlot[key] ?? []);
  if (!failed.some(isMessage)) return null;
  const others = failed.filter(isOther);
  return {
    ...composerWith(state, key, [...others, rest]),
    failedMessagesBySlot: { ...state.failedMessagesBySlot, [key]: others },
  };
}

/** The composer with an answer whose question is gone, behind what stands there. */
export function withLeftOverAnswer(state: AppState, key: string, text: string): Partial<AppState> {
  const answer = { text, files: [] };
  if (isEditedIn(state, key)) return withFailedMessages(state, key, [{ ...answer, order: 0 }]);
  return composerWith(state, key, [writtenIn(state, key), answer]);
}

/** The composer without such an answer, whose question is back. Once changed, it stays. */
export function withoutLeftOverAnswer(state: AppState, key: string, answer: string): Partial<AppState> {
  const { text, files } = writtenIn(state, key);
  if (text !== answer && !text.endsWith(`\n\n${answer}`)) return {};
  return composerWith(state, key, [{ text: text.slice(0, -answer.length).replace(/\n\n$/, ''), files }]);
}

/** Tells the messages that came back before from what was written behind them. Once changed, they are one. */
function partsOf(written: Written, failed: readonly FailedMessage[]): { failed: FailedMessage[]; rest: Written } {
  const last = failed.at(-1);
  if (!last) return { failed: [], rest: written };
  const text = joinTexts(failed);
  const head = text && `${text}\n\n`;
  if (!`${written.text}\n\n`.startsWith(head)) {
    return { failed: [{ ...written, order: last.order }], rest: { text: '', files: [] } };
  }
  // Each file as it is now: its preview may have come since.
  const filesOf = ({ files }: Written) => written.files.filter(({ id }) => files.some((file) => file.id === id));
  const parts = failed.map((part) => ({ ...part, files: filesOf(part) }));
  const isRest = (file: AttachedFile) => !parts.some(({ files }) => files.includes(file));
  return { failed: parts, rest: { text: written.text.slice(head.length), files: written.files.filter(isRest) } };
}

/** The composer's text and attachments, made of these parts. */
export function composerWith(state: AppState, key: string, parts: readonly Written[]): Partial<AppState> {
  const text = joinTexts(parts);
  const files = parts.flatMap((part) => part.files);
  const inputDrafts = withoutKey(state.inputDrafts, key);
  const attachedFilesBySlot = withoutKey(state.attachedFilesBySlot, key);
  return {
    inputDrafts: text ? { ...inputDrafts, [key]: text } : inputDrafts,
    attachedFilesBySlot: files.length > 0 ? { ...attachedFilesBySlot, [key]: files } : attachedFilesBySlot,
  };
}
