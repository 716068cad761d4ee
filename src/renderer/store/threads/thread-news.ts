import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import type { VornState } from '@vorn/client-core/store/vorn-store';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isThreadStatusActive, type ThreadStatus } from '@vorn/gateway-api/thread';
import type { GetAppState, SetAppState } from '../app-state';
import type { TabPage } from '../navigation/pages';
import { createTab, NEW_WORKSPACE, type Tab, tabGoneTo } from '../navigation/tab';
import { vornStore } from '../session/running-session';
import { notifyRemoteArchived } from './thread-toasts';

/** The window follows the user into the thread that they have just started. */
export function onThreadCreated(setAppState: SetAppState, { threadId, workspaceId }: VornStoreEvents['threadCreated']) {
  setAppState((state) => {
    const page: TabPage = { type: 'thread', id: threadId };
    // A workspace's tabs begin a new history, so that Back doesn't lead out of the workspace.
    const showThread = (tab: Tab): Tab =>
      state.workspaceScopedTabs ? { ...createTab(page), id: tab.id } : tabGoneTo(tab, page);
    const workspaceKey = workspaceId ?? threadId;
    return {
      tabs: state.tabs.map((tab) => (tab.id === state.selectedTabId ? showThread(tab) : tab)),
      currentThreadId: threadId,
      appView: null,
      launchHomePending: false,
      ...(workspaceId === null && { sidePanelOpen: false }),
      ...(state.activeTabGroupKey === NEW_WORKSPACE && {
        activeTabGroupKey: workspaceKey,
        selectedWorkspaceId: workspaceKey,
      }),
    };
  });
}

/** Another client, or the agent, has archived threads. */
export function onThreadsRemotelyArchived(getAppState: GetAppState, threadIds: readonly string[]) {
  getAppState().closeTabsForThreads(threadIds);
  const domain = vornStore().getState();
  const own = threadIds.filter((id) => findThreadById(domain, id)?.kind !== 'subagent');
  if (own.length > 0) notifyRemoteArchived(getAppState, own);
}

/** Tokens are counted for the agent's current step, which ends when the thread stops. */
export function onThreadTransitioned(getAppState: GetAppState, threadId: string, status: ThreadStatus) {
  if (!isThreadStatusActive(status)) getAppState().clearThreadTokens(threadId);
}

/** The user ticked a thread where they saw it. One that was archived, moved or deleted since is out of their sight. */
export function untickThreadsGoneElsewhere(getAppState: GetAppState, domain: VornState, before: VornState) {
  if (domain.threads === before.threads) return;
  const gone = [...getAppState().checkedThreadIds].filter((id) => {
    const then = findThreadById(before, id);
    const now = findThreadById(domain, id);
    return then && (then.archived !== now?.archived || then.projectId !== now.projectId);
  });
  if (gone.length > 0) getAppState().setThreadsChecked(gone, false);
}
