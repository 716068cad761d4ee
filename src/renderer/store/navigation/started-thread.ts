import type { AppState } from '../app-state';
import { pagesEqual, type TabPage } from './pages';
import {
  createTab,
  NEW_WORKSPACE,
  pruneTab,
  selectedTab,
  showsThread,
  type Tab,
  type TabGroup,
  tabGoneTo,
} from './tab';
import { allGroups, withGroups } from './tab-groups';

interface StartedThread {
  threadId: string;
  /** Null for a thread that gets its own workspace. The side panel is closed for it. */
  workspaceId: string | null;
}

/**
 * Shows a new thread in the tab from which it was started. The user follows it, unless they have gone elsewhere since.
 * `before` is the window's state when they sent it.
 */
export function withStartedThread(
  state: AppState,
  { threadId, workspaceId }: StartedThread,
  before: AppState,
): Partial<AppState> {
  const page: TabPage = { type: 'thread', id: threadId };
  const origin = selectedTab(before);
  const isOrigin = (tab?: Tab) => tab !== undefined && tab.id === origin?.id && pagesEqual(tab.page, origin.page);
  const isThere = isOrigin(selectedTab(state));
  const { appView } = before;
  const hasStayed =
    isThere && (state.appView && appView ? pagesEqual(state.appView, appView) : state.appView === appView);
  // If the user has left Home for the tab behind it, they are reading that tab.
  if (isThere && !hasStayed && state.appView === null) return {};

  // A workspace's tabs begin a new history, so that Back doesn't lead out of the workspace.
  const showThread = (tab: Tab): Tab =>
    state.workspaceScopedTabs ? { ...createTab(page), id: tab.id } : tabGoneTo(tab, page);
  const groups = allGroups(state);
  const drafts = groups[NEW_WORKSPACE]?.tabs.some(isOrigin);
  const renamed = (key: string) => (drafts && key === NEW_WORKSPACE ? (workspaceId ?? threadId) : key);
  const shown = Object.entries(groups).map(([key, group]): [string, TabGroup] => [
    renamed(key),
    { ...group, tabs: group.tabs.map((tab) => (isOrigin(tab) ? showThread(tab) : tab)) },
  ]);
  return {
    ...withGroups({ ...state, activeTabGroupKey: renamed(state.activeTabGroupKey) }, Object.fromEntries(shown)),
    ...(isThere && { currentThreadId: threadId }),
    ...(hasStayed && { appView: null, launchHomePending: false }),
    ...(hasStayed && workspaceId === null && { sidePanelOpen: false }),
  };
}

/** Removes a thread that could not be started from all tabs. If it is in view, the user returns to where they wrote it. */
export function withoutFailedThread(
  state: AppState,
  { threadId, workspaceId }: StartedThread,
  before: AppState,
): Partial<AppState> {
  const isAlive = (page: TabPage) => (page.type === 'thread' ? page.id : page.workspaceId) !== threadId;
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
      sidePanelOpen: state.sidePanelOpen || (workspaceId === null && before.sidePanelOpen),
    }),
  };
}

/** Returns the tab with the page that it showed before, or else with a draft. */
function tabBefore({ id, historyStack, historyIndex }: Tab, isAlive: (page: TabPage) => boolean): Tab {
  const past = historyStack.slice(0, historyIndex).filter(isAlive);
  const page = past.at(-1);
  return page ? { id, page, historyStack: past, historyIndex: past.length - 1 } : { ...createTab(), id };
}
