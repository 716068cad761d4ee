import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import type { AppState } from '../app-state';
import { pagesEqual, type TabPage } from './pages';
import { createTab, NEW_WORKSPACE, selectedTab, type Tab, type TabGroup, tabGoneTo } from './tab';
import { allGroups, withGroups } from './tab-groups';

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
