import type { VProject } from '@vorn/gateway-api/projects';
import type { AppSlice } from '../app-state';
import { createGroupActions } from './group-actions';
import type { NavLocation } from './journal';
import { createJournal } from './journal-actions';
import { type AppView, HOME, type NavPage, type TabPage } from './pages';
import { NEW_WORKSPACE, type Tab, type TabGroup } from './tab';
import { createTabActions } from './tab-actions';

/** What happens within the group that is on the tab bar. */
export interface TabActions {
  openAppView(view: AppView): void;
  closeAppView(): void;
  selectTab(tabId: string): void;
  cycleTab(delta: 1 | -1): void;
  navigateCurrentTab(page: NavPage, pushHistory?: boolean): void;
  openNewTab(page?: NavPage): void;
  openNewThreadTab(): void;
  /** Shows a view, or a thread without leaving the project. `goToThread` goes to the thread's own. */
  openPage(page: NavPage): void;
  closeTab(tabId: string): void;
  /** Leaves a tab that a view or the side panel hides. */
  closeTabInView(): void;
  reorderTabs(fromId: string, toId: string): void;
  currentTabPage(): TabPage;
}

/** Actions that change the group on the tab bar, or the tabs of all groups. */
export interface GroupActions {
  /** As the user left it, or at the thread. */
  switchWorkspace(key: string, threadId?: string): void;
  openThreadTab(threadId: string): void;
  /** As the user left it, or at the thread. */
  switchProject(project: VProject | null, threadId?: string): void;
  /** The same beneath the view that is open, which stays. */
  setSelectedProject(project: VProject | null): void;
  restoreLastProject(): void;
  closeTabsForThreads(threadIds: readonly string[]): void;
  moveTabsForThreads(threadIds: readonly string[], projectId: string | null): void;
}

export interface JournalActions {
  navigateBack(): void;
  navigateForward(): void;
  canNavigateBack(): boolean;
  canNavigateForward(): boolean;
  navigateBackToApp(): void;
}

/** Where the user is, and how they got there. */
export interface TabsSlice extends TabActions, GroupActions, JournalActions {
  /** The tabs on the tab bar: those of the active group. */
  tabs: readonly Tab[];
  selectedTabId: string | null;
  /** The other groups, by project or by workspace. */
  tabGroupsByKey: Readonly<Record<string, TabGroup>>;
  activeTabGroupKey: string;
  /** Null while tabs belong to projects, and for drafts of new workspaces. */
  selectedWorkspaceId: string | null;
  /** Where the user last was in each project, by the key of its group. */
  lastWorkspaceByProject: Readonly<Record<string, string>>;
  /** Null: the tabs show. */
  appView: AppView | null;
  /** Whether closing the view leads to Home. */
  launchHomePending: boolean;
  /** The oldest first. */
  navJournal: readonly NavLocation[];
  navIndex: number;
  /** Whose navigation this is: user and environment. */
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

/** The first tabs come from the restore. */
export const createTabsSlice: AppSlice<TabsSlice> = (set, get) => {
  const journal = createJournal(set, get);
  return {
    ...tabsSessionDefaults(),
    ...createTabActions(set, get, journal.track),
    ...createGroupActions(set, get, journal.track),
    ...journal.actions,
  };
};
