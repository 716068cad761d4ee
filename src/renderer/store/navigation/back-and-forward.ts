import type { VornState } from '@vorn/client-core/store/vorn-store';
import type { VProject } from '@vorn/gateway-api/projects';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { currentRuntime, vornStore } from '../session/running-session';
import { projectChosen } from '../sidebar/selected-project-slice';
import { turnTo } from './page-transition';
import { type AppView, appViewsEqual, pagesEqual, type TabPage } from './pages';
import { landedWorkspacePatch } from './switch-actions';
import { NO_PROJECT_GROUP, selectedTab, tabBackAt } from './tab';
import { enterGroup } from './tab-groups';

/** A place where the user has been. */
export type NavLocation =
  { kind: 'view'; view: AppView } | { kind: 'tab'; groupKey: string; tabId: string; page: TabPage };

type Journal = Pick<AppState, 'navJournal' | 'navIndex'>;
/** Forward or back. */
type NavDirection = 1 | -1;
type Projects = readonly Pick<VProject, 'id'>[];

const NAV_JOURNAL_CAP = 100;

function currentNavLocation(state: AppState): NavLocation | undefined {
  if (state.appView) return { kind: 'view', view: state.appView };
  const tab = selectedTab(state);
  return tab && { kind: 'tab', groupKey: state.activeTabGroupKey, tabId: tab.id, page: tab.page };
}

function navLocationsEqual(a: NavLocation, b: NavLocation): boolean {
  if (a.kind === 'view') return b.kind === 'view' && appViewsEqual(a.view, b.view);
  return b.kind === 'tab' && isSameTab(a, b) && pagesEqual(a.page, b.page);
}

function isSameTab(a: NavLocation & { kind: 'tab' }, b: NavLocation & { kind: 'tab' }) {
  return a.groupKey === b.groupKey && a.tabId === b.tabId;
}

/** Returns where the entry leads now, or undefined when its tab or its project is gone. */
function liveNavLocation(state: AppState, projects: Projects, location: NavLocation): NavLocation | undefined {
  const hasProject = (projectId: string) => projects.some(({ id }) => id === projectId);
  if (location.kind === 'view') {
    const { view } = location;
    return view.type !== 'projectSettings' || !view.projectId || hasProject(view.projectId) ? location : undefined;
  }
  const { groupKey, tabId, page } = location;
  const tabs = groupKey === state.activeTabGroupKey ? state.tabs : state.tabGroupsByKey[groupKey]?.tabs;
  const tab = tabs?.find(({ id }) => id === tabId);
  if (!tab || !(state.workspaceScopedTabs || groupKey === NO_PROJECT_GROUP || hasProject(groupKey))) return undefined;
  // If the tab no longer has the page in its history, the entry leads to the page that the tab shows.
  const knowsPage = [tab.page, ...tab.historyStack].some((known) => pagesEqual(known, page));
  return knowsPage ? location : { ...location, page: tab.page };
}

/** Returns the journal with the user's present place, or the same journal if it ends there already. */
function recordNavLocation(state: AppState): Journal {
  const { navJournal, navIndex } = state;
  const here = currentNavLocation(state);
  const head = navJournal[navIndex];
  if (!here || (head && navLocationsEqual(here, head))) return { navJournal, navIndex };
  const past = navJournal.slice(0, head && isReplacedBy(state, head, here) ? navIndex : navIndex + 1);
  const recorded = [...past, here].slice(-NAV_JOURNAL_CAP);
  return { navJournal: recorded, navIndex: recorded.length - 1 };
}

/** Whether the tab now shows another page, and can't go back to the one that the entry names. */
function isReplacedBy({ tabs }: AppState, head: NavLocation, here: NavLocation) {
  if (head.kind !== 'tab' || here.kind !== 'tab' || !isSameTab(head, here)) return false;
  const tab = tabs.find(({ id }) => id === here.tabId);
  return !tab?.historyStack.some((page) => pagesEqual(page, head.page));
}

/** Returns the index of the next entry that leads to another place than the present one, or -1. */
function nextLiveNavIndex(
  state: AppState,
  { navJournal, navIndex }: Journal,
  projects: Projects,
  direction: NavDirection,
): number {
  const here = currentNavLocation(state);
  for (let index = navIndex + direction; ; index += direction) {
    const entry = navJournal[index];
    if (!entry) return -1;
    const there = liveNavLocation(state, projects, entry);
    if (there && !(here && navLocationsEqual(there, here))) return index;
  }
}

/** Returns the journal without the settings pages that the user visited right before the present place. */
function withoutSettingsBefore({ navJournal, navIndex }: Journal): Journal {
  const isSettings = (entry: NavLocation) => entry.kind === 'view' && entry.view.type === 'settings';
  const before = navJournal.findLastIndex((entry, index) => index < navIndex && !isSettings(entry));
  if (before === navIndex - 1) return { navJournal, navIndex };
  const opener = navJournal[before];
  const head = navJournal[navIndex];
  const past = navJournal.slice(0, before + 1);
  if (opener && head && navLocationsEqual(opener, head)) return { navJournal: past, navIndex: before };
  return { navJournal: [...past, ...navJournal.slice(navIndex)], navIndex: before + 1 };
}

export interface JournalActions {
  navigateBack(): void;
  navigateForward(): void;
  canNavigateBack(): boolean;
  canNavigateForward(): boolean;
  navigateBackToApp(): void;
}

export type Track = <Args extends unknown[]>(action: (...args: Args) => void) => (...args: Args) => void;

export function createJournal(set: SetAppState, get: GetAppState): { track: Track; actions: JournalActions } {
  /** Whether an action is running. Actions that it calls record nothing, since the user doesn't see the places between. */
  let isOnTheWay = false;

  function record() {
    const journal = recordNavLocation(get());
    if (journal.navJournal !== get().navJournal) set(journal);
  }

  const track: Track =
    (action) =>
    (...args) => {
      if (isOnTheWay) return action(...args);
      record();
      isOnTheWay = true;
      try {
        action(...args);
      } finally {
        isOnTheWay = false;
      }
      record();
    };

  /**
   * Returns the index of the next place in the journal, seen from the user's place, which may not be in the journal
   * yet. -1 without a session.
   */
  function nextIndex(direction: NavDirection) {
    const domain = currentRuntime()?.store.getState();
    return domain ? nextLiveNavIndex(get(), recordNavLocation(get()), domain.projects, direction) : -1;
  }

  function step(direction: NavDirection) {
    record();
    const navIndex = nextIndex(direction);
    const entry = get().navJournal[navIndex];
    if (!entry) return;
    const domain = vornStore().getState();
    const place = liveNavLocation(get(), domain.projects, entry);
    if (place?.kind === 'view') set({ navIndex, appView: place.view, launchHomePending: false });
    else if (place) turnTo(set, get, { navIndex, ...atTab(get(), domain, place) });
  }

  return {
    track,
    actions: {
      navigateBack: () => step(-1),
      navigateForward: () => step(1),
      canNavigateBack: () => nextIndex(-1) !== -1,
      canNavigateForward: () => nextIndex(1) !== -1,
      navigateBackToApp() {
        const isInSettings = get().appView?.type === 'settings';
        get().closeAppView();
        if (isInSettings) set(withoutSettingsBefore);
      },
    },
  };
}

function atTab(
  state: AppState,
  domain: VornState,
  { groupKey, tabId, page }: NavLocation & { kind: 'tab' },
): Partial<AppState> {
  const entered = groupKey === state.activeTabGroupKey ? undefined : enterGroup(state, groupKey);
  const tabs = (entered ?? state).tabs.map((tab) => (tab.id === tabId ? tabBackAt(tab, page) : tab));
  return { ...entered, ...(entered && landedAt(state, domain, groupKey)), tabs, selectedTabId: tabId };
}

function landedAt(state: AppState, domain: VornState, groupKey: string) {
  if (state.workspaceScopedTabs) return landedWorkspacePatch(state, domain, groupKey);
  return projectChosen(state, domain.projects.find(({ id }) => id === groupKey) ?? null);
}
