import type { VProject } from '@vorn/gateway-api/projects';
import type { AppSlice } from '../app-state';
import { createJournal, type NavLocation } from './journal';
import { type AppView, HOME, type NavPage, type TabPage } from './pages';
import { createSwitchActions } from './switch-actions';
import { NEW_WORKSPACE, type Tab, type TabGroup } from './tab';
import { createTabActions } from './tab-actions';

/** Actions on tabs, mostly on those of the tab bar. */
export interface TabActions {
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

/** Actions that lead to another project or workspace, and so to other tabs. */
export interface SwitchActions {
  /** Shows the workspace's tabs as the user left them, or the thread. */
  switchWorkspace(key: string, threadId?: string): void;
  openThreadTab(threadId: string): void;
  /** Shows the project's tabs as the user left them, or the thread. */
  switchProject(project: VProject | null, threadId?: string): void;
  /** Like `switchProject`, but an open view stays above the tabs. */
  setSelectedProject(project: VProject | null): void;
  restoreLastProject(): void;
}

export interface JournalActions {
  navigateBack(): void;
  navigateForward(): void;
  canNavigateBack(): boolean;
  canNavigateForward(): boolean;
  navigateBackToApp(): void;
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
