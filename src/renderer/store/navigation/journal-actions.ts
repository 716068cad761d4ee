/*
 * Keeps a journal of the places the user has been and steps back and forth through it. The wrapper
 * from track records the place before and after an outermost action, while a step sets the index
 * itself and then shows the entry as a view or a tab. All functions made here share the flag
 * isOnTheWay.
 */
import type { VornState } from '@vorn/client-core/store/vorn-store';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { currentRuntime, vornStore } from '../session/running-session';
import { projectChosen } from '../sidebar/directory-ui-slice';
import {
  liveNavLocation,
  type NavDirection,
  type NavLocation,
  nextLiveNavIndex,
  recordNavLocation,
  withoutSettingsBefore,
} from './journal';
import { landedWorkspacePatch } from './landed-workspace';
import { turnTo } from './page-transition';
import { tabBackAt } from './tab';
import { enterGroup } from './tab-groups';
import type { JournalActions } from './tabs-slice';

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
      // This keeps the place that the user is leaving, even if it was reached without a tracked
      // action.
      record();
      isOnTheWay = true;
      try {
        action(...args);
      } finally {
        // Without the finally, an action that throws would stop all later recording. The flag
        // covers just the synchronous part of an action.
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
    // An index of -1 finds no entry, so a step past either end changes nothing.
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
        // This has to be read before the view is closed.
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
  // The tabs come from the entered group if there is one, and must follow it in the result below
  // to replace its own.
  const tabs = (entered ?? state).tabs.map((tab) => (tab.id === tabId ? tabBackAt(tab, page) : tab));
  return { ...entered, ...(entered && landedAt(state, domain, groupKey)), tabs, selectedTabId: tabId };
}

function landedAt(state: AppState, domain: VornState, groupKey: string) {
  // Here the group key is a workspace's. Below it is a project's id, and a key that matches no
  // project selects none.
  if (state.workspaceScopedTabs) return landedWorkspacePatch(state, domain, groupKey);
  return projectChosen(state, domain.projects.find(({ id }) => id === groupKey) ?? null);
}
