import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive, type ThreadStatus } from '@vorn/gateway-api/thread';
import { isTextBegun } from '../../keys/focused';
import type { AppState, GetAppState } from '../app-state';
import { pagesEqual, type TabPage } from '../navigation/pages';
import { createTab, NEW_WORKSPACE, selectedTab, type Tab, type TabGroup, tabGoneTo } from '../navigation/tab';
import { allGroups, withGroups } from '../navigation/tab-groups';
import { vornStore } from '../session/running-session';
import { notifyRemoteArchived } from './thread-toasts';

/**
 * Shows a new thread in the tab from which it was started. The user follows it, unless they have gone elsewhere since.
 * `before` is the window's state when they sent it.
 */
export function withStartedThread(
  state: AppState,
  { threadId, workspaceId }: Omit<VornStoreEvents['threadCreated'], 'clientEventId'>,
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

/**
 * Called when another client, or the agent, has archived threads. The one in which the user has begun a text stays in
 * view: they would else go on in the next one.
 */
export function onThreadsRemotelyArchived(getAppState: GetAppState, threadIds: readonly string[]) {
  const { currentThreadId, appView, closeTabsForThreads } = getAppState();
  const inUse = !appView && isTextBegun() ? currentThreadId : null;
  closeTabsForThreads(threadIds.filter((id) => id !== inUse));
  const domain = vornStore().getState();
  const own = threadIds.filter((id) => findThreadById(domain, id)?.kind !== 'subagent');
  if (own.length > 0) notifyRemoteArchived(getAppState, own);
}

/** Clears the count of tokens when a thread stops. It is for the agent's current step only. */
export function onThreadTransitioned(getAppState: GetAppState, threadId: string, status: ThreadStatus) {
  if (!isThreadStatusActive(status)) getAppState().clearThreadTokens(threadId);
}

/** Unticks threads that were archived, moved or deleted: the user no longer sees them where they ticked them. */
export function untickThreadsGone(getAppState: GetAppState, domain: VornState, before: VornState) {
  if (domain.threads === before.threads) return;
  const gone = [...getAppState().checkedThreadIds].filter((id) => {
    const then = findThreadById(before, id);
    const now = findThreadById(domain, id);
    return then && (then.archived !== now?.archived || then.projectId !== now.projectId);
  });
  if (gone.length > 0) getAppState().setThreadsChecked(gone, false);
}
