/*
 * Carries out what the user does with tabs: opening, selecting, cycling, closing, reordering and
 * regrouping them, and the views that cover them. The group on the tab bar lives in `tabs` and
 * `selectedTabId`, apart from the stored groups, so an action that concerns all groups first joins
 * them. New state is mostly computed by helpers and then written with `turnTo`, or with `set` and
 * a following `afterPageTransition`. Pages that are not tab pages end up in `openAppView`, and
 * threads in `openThreadTab`.
 */
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { GetAppState, SetAppState } from '../app-state';
import { droppedOnto } from '../collections';
import { hasContent, withDraftsAtHome, writtenIn } from '../composer/written';
import { vornStore } from '../session/running-session';
import { storeView } from '../store-view';
import { notifyDraftClosed } from '../threads/thread-toasts';
import { selectIsCoveredByPanel } from './columns-slice';
import { withTab } from './draft-tabs';
import type { Track } from './journal';
import { afterPageTransition, goToGroup, leaveView, turnTo } from './page-transition';
import { appViewsEqual, draftIn, HOME, isTabPage } from './pages';
import { createTab, NO_PROJECT_GROUP, selectedTab, type Tab, tabGoneTo } from './tab';
import { allGroups, groupWith, regroupTabs, slotSurvivor, withGroups } from './tab-groups';
import type { TabActions } from './tabs-slice';

export function createTabActions(set: SetAppState, get: GetAppState, track: Track): TabActions {
  // The group is entered first, because `get().tabs` must already be that group's tabs when the
  // closed one is added.
  const reopenTab = track((tab: Tab, groupKey: string) => {
    goToGroup(get, groupKey);
    turnTo(set, get, withTab(get(), get().tabs, tab));
  });

  // `groupOf` decides for each thread tab: its own key keeps it, another key moves it, and
  // undefined closes it.
  function regroup(groupOf: Parameters<typeof regroupTabs>[1]) {
    const before = get();
    const groups = allGroups(before);
    const regrouped = regroupTabs(groups, groupOf);
    // `regroupTabs` returns the same object when every tab is in its place, so identity is enough
    // to skip the update.
    if (regrouped === groups) return;
    set({ ...withGroups(before, regrouped), ...withDraftsAtHome(before, regrouped) });
    const { tabs, selectedTabId } = get();
    // Compared by tab id, not by thread: a tab moved to another group is made anew there, so its
    // thread counts as gone from the tab bar.
    const left = new Set(tabs.map(({ id }) => id));
    for (const { id, page } of before.tabs) {
      if (page.type === 'thread' && !left.has(id)) vornStore().getState().closeThread(page.id);
    }
    if (selectedTabId === before.selectedTabId) return;
    afterPageTransition(set, get);
  }

  return {
    openAppView: track((view) => {
      const { appView } = get();
      if (!appView || !appViewsEqual(appView, view)) set({ appView: view });
      get().requestChatComposerFocus(); // also when the user clicks Home while it is open
    }),

    closeAppView: track(() => {
      const { appView, launchHomePending } = get();
      // With `launchHomePending`, the first close leads to Home and clears the flag, and the next
      // one reveals the tabs.
      if (appView) set({ appView: launchHomePending ? HOME : null, launchHomePending: false });
    }),

    selectTab: track((tabId) => {
      if (tabId === get().selectedTabId) return leaveView(set, get);
      turnTo(set, get, { selectedTabId: tabId });
      void vornStore().getState().fetchThreads();
    }),

    cycleTab: track((delta) => {
      const { tabs, selectedTabId, selectTab } = get();
      const index = tabs.findIndex(({ id }) => id === selectedTabId);
      // `at` counts a negative index from the end. Of four tabs, 0 - 1 gives -1, the last, and 3 +
      // 1 gives 4 % 4 = 0, the first.
      const next = tabs.at((index + delta) % tabs.length);
      if (index >= 0 && next && tabs.length > 1) selectTab(next.id);
    }),

    navigateCurrentTab: track((page, pushHistory = true) => {
      if (!isTabPage(page)) return get().openAppView(page);
      const { tabs, selectedTabId } = get();
      turnTo(set, get, {
        tabs: tabs.map((tab) => {
          if (tab.id !== selectedTabId) return tab;
          // Without `pushHistory` only `page` changes, and the history keeps its entries and
          // index.
          return pushHistory ? tabGoneTo(tab, page) : { ...tab, page };
        }),
      });
    }),

    openNewTab: track((page) => {
      if (page && !isTabPage(page)) return get().openAppView(page);
      turnTo(set, get, withTab(get(), get().tabs, createTab(page)));
    }),

    openNewThreadTab: track(() => {
      const { workspaceScopedTabs, selectedWorkspaceId, openNewTab } = get();
      if (!workspaceScopedTabs) openNewTab();
      else if (selectedWorkspaceId !== null) openNewTab(draftIn(selectedWorkspaceId));
    }),

    openPage: track((page) => {
      if (page.type !== 'thread') return get().openNewTab(page);
      const thread = findThreadById(vornStore().getState(), page.id);
      // A subagent gets no tab of its own: its parent's tab opens, and the subagent shows in the
      // side panel there.
      const parentId = thread?.kind === 'subagent' ? thread.parentThreadId : null;
      get().openThreadTab(parentId ?? page.id);
      if (!thread || parentId === null) return;
      get().revealSidePanelTab(parentId, { kind: 'subagent', childId: thread.id }, thread.title || thread.prompt);
    }),

    closeTab: track((tabId) => {
      const { tabs, selectedTabId, selectedWorkspaceId, activeTabGroupKey, appView } = get();
      const closed = tabs.find(({ id }) => id === tabId);
      if (!closed) return;
      if (closed.page.type === 'thread') vornStore().getState().closeThread(closed.page.id);
      const kept = tabs.filter((tab) => tab !== closed);
      // The closed tab is passed as if selected, so its right neighbour is found. A result also
      // tells that a tab is left, which is all that matters when another tab was selected.
      const next = slotSurvivor({ tabs, selectedTabId: tabId }, kept);
      if (next) {
        set({ tabs: kept, selectedTabId: tabId === selectedTabId ? next.id : selectedTabId });
      } else {
        // The tab bar is never left empty: a draft in the same workspace takes over, behind the
        // open view or else Home.
        set({ ...groupWith(draftIn(selectedWorkspaceId)), appView: appView ?? HOME });
      }
      afterPageTransition(set, get);
      // Text is stored under the tab's id, which a reopened tab keeps, so it finds its text again.
      if (hasContent(writtenIn(get(), makeComposerKey('newThread', tabId))))
        notifyDraftClosed(get, () => reopenTab(closed, activeTabGroupKey));
    }),

    closeTabInView() {
      const { appView, selectedTabId, closeTab } = get();
      if (!appView && selectedTabId && !selectIsCoveredByPanel(storeView())) closeTab(selectedTabId);
    },

    reorderTabs: (fromId, toId) => set(({ tabs }) => ({ tabs: droppedOnto(tabs, fromId, toId) })),

    closeTabsForThreads: track((threadIds) => {
      const closed = new Set(threadIds);
      regroup((threadId, key) => (closed.has(threadId) ? undefined : key));
    }),

    moveTabsForThreads: track((threadIds, projectId) => {
      // Groups are keyed by workspace in this mode, so a project's id would name no group.
      if (get().workspaceScopedTabs) return;
      const moved = new Set(threadIds);
      const target = projectId ?? NO_PROJECT_GROUP;
      regroup((threadId, key) => (moved.has(threadId) ? target : key));
    }),

    currentTabPage: () => selectedTab(get())?.page ?? { type: 'newThread' },
  };
}
