import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppSlice, GetAppState, SetAppState } from '../app-state';
import { droppedOnto } from '../collections';
import { hasContent, withDraftsAtHome, writtenIn } from '../composer/written';
import { vornStore } from '../session/running-session';
import { storeView } from '../store-view';
import { notifyDraftClosed } from '../threads/thread-toasts';
import { withTab } from './add-tab';
import { createJournal, type JournalActions, type NavLocation, type Track } from './back-and-forward';
import { selectIsCoveredByPanel } from './columns-slice';
import { afterPageTransition, goToGroup, leaveView, turnTo } from './page-transition';
import { type AppView, appViewsEqual, draftIn, HOME, isTabPage, type NavPage, type TabPage } from './pages';
import { createSwitchActions, type SwitchActions } from './switch-actions';
import { createTab, NEW_WORKSPACE, NO_PROJECT_GROUP, selectedTab, type Tab, type TabGroup, tabGoneTo } from './tab';
import { allGroups, groupWith, regroupTabs, slotSurvivor, withGroups } from './tab-groups';

/** Actions on tabs, mostly on those of the tab bar. */
interface TabActions {
  openAppView(view: AppView): void;
  closeAppView(): void;
  selectTab(tabId: string): void;
  cycleTab(delta: 1 | -1): void;
  navigateCurrentTab(page: NavPage, pushHistory?: boolean): void;
  openNewTab(page?: NavPage): void;
  openNewThreadTab(): void;
  /** Shows a view, or a thread without leaving the project. `goToThread` also changes to the thread's own project. */
  openPage(page: NavPage): void;
  closeTab(tabId: string): void;
  /** Closes the selected tab, unless a view or the side panel hides it. */
  closeTabInView(): void;
  /** Also closes those of other groups. */
  closeTabsForThreads(threadIds: readonly string[]): void;
  /** Moves the threads' tabs to the project, where tabs belong to projects. */
  moveTabsForThreads(threadIds: readonly string[], projectId: string | null): void;
  reorderTabs(fromId: string, toId: string): void;
  currentTabPage(): TabPage;
}

/** Where the user is, and the way by which they came there. */
export interface TabsSlice extends TabActions, SwitchActions, JournalActions {
  /** The tabs on the tab bar: those of the active group. */
  tabs: readonly Tab[];
  selectedTabId: string | null;
  /** The other groups, by project or by workspace. */
  tabGroupsByKey: Readonly<Record<string, TabGroup>>;
  activeTabGroupKey: string;
  /** Null while tabs belong to projects, and for drafts of new workspaces. */
  selectedWorkspaceId: string | null;
  /** The workspace in which the user last was, by the key of each project's group. */
  lastWorkspaceByProject: Readonly<Record<string, string>>;
  /** The view that is shown in place of the tabs, or null. */
  appView: AppView | null;
  /** Whether closing the view leads to Home. */
  launchHomePending: boolean;
  /** The places where the user was, the oldest first. */
  navJournal: readonly NavLocation[];
  navIndex: number;
  /** The user and environment to which this navigation belongs. */
  navStateScope: string | null;
}

export const tabsSessionDefaults = () => ({
  tabs: [],
  selectedTabId: null,
  tabGroupsByKey: {},
  activeTabGroupKey: NEW_WORKSPACE,
  selectedWorkspaceId: null,
  lastWorkspaceByProject: {},
  appView: HOME,
  launchHomePending: false,
  navJournal: [{ kind: 'view' as const, view: HOME }],
  navIndex: 0,
  navStateScope: null,
});

export const selectActiveSurface = ({ appView }: Pick<TabsSlice, 'appView'>) => appView;

/** Begins without tabs. `restoreNavState` makes the first ones. */
export const createTabsSlice: AppSlice<TabsSlice> = (set, get) => {
  const journal = createJournal(set, get);
  return {
    ...tabsSessionDefaults(),
    ...createTabActions(set, get, journal.track),
    ...createSwitchActions(set, get, journal.track),
    ...journal.actions,
  };
};

function createTabActions(set: SetAppState, get: GetAppState, track: Track): TabActions {
  const reopenTab = track((tab: Tab, groupKey: string) => {
    goToGroup(get, groupKey);
    turnTo(set, get, withTab(get(), get().tabs, tab));
  });

  function regroup(groupOf: Parameters<typeof regroupTabs>[1]) {
    const before = get();
    const groups = allGroups(before);
    const regrouped = regroupTabs(groups, groupOf);
    if (regrouped === groups) return;
    set({ ...withGroups(before, regrouped), ...withDraftsAtHome(before, regrouped) });
    if (get().selectedTabId !== before.selectedTabId) afterPageTransition(set, get);
  }

  return {
    openAppView: track((view) => {
      const { appView } = get();
      if (!appView || !appViewsEqual(appView, view)) set({ appView: view });
      get().requestChatComposerFocus(); // also when the user clicks Home while it is open
    }),

    closeAppView: track(() => {
      const { appView, launchHomePending } = get();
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
      const next = tabs.at((index + delta) % tabs.length);
      if (index >= 0 && next && tabs.length > 1) selectTab(next.id);
    }),

    navigateCurrentTab: track((page, pushHistory = true) => {
      if (!isTabPage(page)) return get().openAppView(page);
      const { tabs, selectedTabId } = get();
      turnTo(set, get, {
        tabs: tabs.map((tab) => {
          if (tab.id !== selectedTabId) return tab;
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
      const parentId = thread?.kind === 'subagent' ? thread.parentThreadId : null;
      get().openThreadTab(parentId ?? page.id);
      if (!thread || parentId === null) return;
      get().revealSidePanelTab(parentId, { kind: 'subagent', childId: thread.id }, thread.title || thread.prompt);
    }),

    closeTab: track((tabId) => {
      const { tabs, selectedTabId, selectedWorkspaceId, activeTabGroupKey, appView } = get();
      const closed = tabs.find(({ id }) => id === tabId);
      if (!closed) return;
      const kept = tabs.filter((tab) => tab !== closed);
      const next = slotSurvivor({ tabs, selectedTabId: tabId }, kept);
      if (next) {
        set({ tabs: kept, selectedTabId: tabId === selectedTabId ? next.id : selectedTabId });
      } else {
        set({ ...groupWith(draftIn(selectedWorkspaceId)), appView: appView ?? HOME });
      }
      afterPageTransition(set, get);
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
      if (get().workspaceScopedTabs) return;
      const moved = new Set(threadIds);
      const target = projectId ?? NO_PROJECT_GROUP;
      regroup((threadId, key) => (moved.has(threadId) ? target : key));
    }),

    currentTabPage: () => selectedTab(get())?.page ?? { type: 'newThread' },
  };
}
