import type { AppState } from '../app-state';
import { withoutKey } from '../collections';
import { atThread, isPristineDraftTab } from './add-tab';
import { HOME, pagesEqual, type TabPage } from './pages';
import { createTab, NEW_WORKSPACE, NO_PROJECT_GROUP, pruneTabs, type Tab, type TabGroup } from './tab';

type Groups = Readonly<Record<string, TabGroup>>;

export function groupWith(page?: TabPage): TabGroup {
  const tab = createTab(page);
  return { tabs: [tab], selectedTabId: tab.id };
}

/** Returns the fields of the state that put the group on the tab bar. */
export function onTabBar({ workspaceScopedTabs }: AppState, key: string, { tabs, selectedTabId }: TabGroup) {
  const selectedWorkspaceId = workspaceScopedTabs && key !== NEW_WORKSPACE ? key : null;
  return { tabs, selectedTabId, activeTabGroupKey: key, selectedWorkspaceId };
}

/** Returns all groups, the one on the tab bar last. */
export function allGroups({ tabs, selectedTabId, activeTabGroupKey, tabGroupsByKey }: AppState): Groups {
  const [first] = tabs;
  if (!first) return tabGroupsByKey; // no tabs have been restored yet
  return { ...tabGroupsByKey, [activeTabGroupKey]: { tabs, selectedTabId: selectedTabId ?? first.id } };
}

/** Shows a group on the tab bar, as it was left or with the thread selected, and stores the one that was there. */
export function enterGroup(
  state: AppState,
  key: string,
  { threadId, firstPage }: { threadId?: string; firstPage?(): TabPage } = {},
) {
  const left = state.tabGroupsByKey[key];
  const group = threadId ? atThread(state, left?.tabs ?? [], threadId) : (left ?? groupWith(firstPage?.()));
  return { ...onTabBar(state, key, group), tabGroupsByKey: withoutKey(allGroups(state), key) };
}

/**
 * Called when a project was deleted. Its threads have no project now, and neither have its tabs. Those on the tab bar stay
 * in view.
 */
export function withoutProject(state: AppState, projectId: string): Partial<AppState> {
  const { [projectId]: left, ...groups } = allGroups(state);
  if (!left) return {};
  const { [NO_PROJECT_GROUP]: there } = groups;
  const isInView = state.activeTabGroupKey === projectId;
  const kept = isInView ? left.tabs : left.tabs.filter((tab) => !isPristineDraftTab(state, tab));
  const tabs = [...(there?.tabs ?? []), ...kept];
  const selectedTabId = isInView ? left.selectedTabId : (there?.selectedTabId ?? tabs[0]?.id);
  return withGroups(
    { ...state, activeTabGroupKey: isInView ? NO_PROJECT_GROUP : state.activeTabGroupKey },
    selectedTabId ? { ...groups, [NO_PROJECT_GROUP]: { tabs, selectedTabId } } : groups,
  );
}

/**
 * Returns the state after groups have changed. If the group on the tab bar has lost its last tab, Home is shown, above
 * a new draft. The draft is in the same project but in no workspace, since that may be gone with its threads.
 */
export function withGroups(state: AppState, groups: Groups) {
  const { activeTabGroupKey, appView, workspaceScopedTabs } = state;
  const isLeft = Object.hasOwn(groups, activeTabGroupKey);
  const key = isLeft || !workspaceScopedTabs ? activeTabGroupKey : NEW_WORKSPACE;
  return {
    ...onTabBar(state, key, groups[key] ?? groupWith()),
    tabGroupsByKey: withoutKey(groups, key),
    appView: isLeft ? appView : (appView ?? HOME),
  };
}

/**
 * Returns the groups after threads have disappeared or moved. `groupOf` names the group to which a thread's tab
 * belongs, if any. A moved tab comes last in its new group. Returns the same groups when every tab is in its place.
 */
export function regroupTabs(
  groups: Groups,
  groupOf: (threadId: string, groupKey: string) => string | undefined,
  successorOf = slotSurvivor,
): Groups {
  const moves = new Map<string, string>();
  for (const [key, { tabs }] of Object.entries(groups)) {
    for (const { page } of tabs) {
      if (page.type !== 'thread') continue;
      const target = groupOf(page.id, key);
      if (target !== undefined && target !== key) moves.set(page.id, target);
    }
  }
  const pruned = pruneGroups(
    groups,
    (page, key) => page.type !== 'thread' || groupOf(page.id, key) === key,
    successorOf,
  );
  if (moves.size === 0) return pruned;
  const regrouped = { ...pruned };
  for (const [threadId, key] of moves) regrouped[key] = withThreadTab(regrouped[key], threadId);
  return regrouped;
}

function withThreadTab(group: TabGroup | undefined, threadId: string): TabGroup {
  const page: TabPage = { type: 'thread', id: threadId };
  if (!group) return groupWith(page);
  const isShown = group.tabs.some((tab) => pagesEqual(tab.page, page));
  return isShown ? group : { ...group, tabs: [...group.tabs, createTab(page)] };
}

/** Returns the groups without tabs whose page is gone, and without groups that lose their last tab. */
function pruneGroups(
  groups: Groups,
  isAlive: (page: TabPage, groupKey: string) => boolean,
  successorOf: Successor,
): Groups {
  const entries = Object.entries(groups);
  const pruned = entries.flatMap(([key, group]): [string, TabGroup][] => {
    const tabs = pruneTabs(group.tabs, (page) => isAlive(page, key));
    const [first] = tabs;
    if (!first) return [];
    const isSelectedThere = tabs.some(({ id }) => id === group.selectedTabId);
    if (tabs === group.tabs && isSelectedThere) return [[key, group]];
    const selectedTabId = isSelectedThere ? group.selectedTabId : (successorOf(group, tabs) ?? first).id;
    return [[key, { tabs, selectedTabId }]];
  });
  const isSame = pruned.length === entries.length && pruned.every(([key, group]) => group === groups[key]);
  return isSame ? groups : Object.fromEntries(pruned);
}

type Successor = (group: TabGroup, kept: readonly Tab[]) => Tab | undefined;

/** Returns the tab to select after the selected one is gone: the next to its right, or else the last. */
export const slotSurvivor: Successor = ({ tabs, selectedTabId }, kept) => {
  const keptIds = new Set(kept.map(({ id }) => id));
  const slot = tabs.findIndex(({ id }) => id === selectedTabId);
  return tabs.find(({ id }, index) => index >= slot && keptIds.has(id)) ?? kept.at(-1);
};
