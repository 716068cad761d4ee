import type { VornState } from '@vorn/client-core/store/vorn-state';
import { workspaceKeyOf } from '@vorn/client-core/threads/thread-overlays';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { withoutKey } from '../records';
import { vornStore } from '../session/running-session';
import { sidePanelSessionDefaults } from '../side-panel/side-panel-slice';
import { touchProjectMru } from '../sidebar/project-mru';
import { launchNavState } from './launch-state';
import { adoptCurrentTab } from './page-transition';
import { HOME } from './pages';
import { firstPageOfWorkspace } from './recent-threads';
import { prunedSidePanelState } from './restored-side-panels';
import { NEW_WORKSPACE, NO_PROJECT_GROUP } from './tab';
import { allGroups, groupWith, onTabBar, regroupTabs, withGroups } from './tab-groups';

/** Brings the user back to where they were, once the session has loaded what there is. */
export function restoreNavState(set: SetAppState, get: GetAppState) {
  if (get().initialDataLoaded) {
    // The window is as the user left it. The session may be another one than then, which follows no thread yet.
    const page = get().currentTabPage();
    if (page.type === 'thread') void vornStore().getState().openThread(page.id);
    return;
  }
  const kept = keptNavState(get(), vornStore().getState());
  if (kept) {
    set(kept);
    adoptCurrentTab(set, get);
    return;
  }
  set(({ workspaceScopedTabs, sidebarScopeKey }) => ({
    ...launchNavState(workspaceScopedTabs),
    tabGroupsByKey: {},
    ...sidePanelSessionDefaults(),
    navStateScope: sidebarScopeKey,
  }));
  get().restoreLastProject();
}

/** Nothing when the window has kept no tabs of this user in this environment. */
function keptNavState(state: AppState, domain: VornState): Partial<AppState> | undefined {
  const { sidebarScopeKey, navStateScope } = state;
  if (sidebarScopeKey === null || sidebarScopeKey !== navStateScope) return undefined;
  try {
    if (state.tabs.length === 0) return undefined;
    const isAllKnown = domain.threadsSynced && domain.projectsSynced && domain.workspacesSynced;
    return isAllKnown ? withoutWhatIsGone(state, domain) : asStored(state, domain);
  } catch (error) {
    console.error('[navigation] The stored tabs are none:', error);
    return undefined;
  }
}

/** As long as it is not known what is gone, everything stays. */
function asStored(state: AppState, { projects }: VornState): Partial<AppState> {
  const groups = regroupTabs(allGroups(state), (_, groupKey) => groupKey);
  const selectedProject = projects.find(({ id }) => id === state.activeTabGroupKey) ?? null;
  return { ...withGroups(state, groups), selectedProject };
}

function withoutWhatIsGone(state: AppState, domain: VornState): Partial<AppState> {
  const { workspaceScopedTabs, activeTabGroupKey, appView, lastProjectId, projectMru } = state;
  const projects = new Map(domain.projects.map((project) => [project.id, project]));
  const projectKeys = new Map<string, string>();
  const threadWorkspaces = new Set<string>();
  for (const thread of domain.threads) {
    if (thread.archived) continue;
    const { id, projectId } = thread;
    projectKeys.set(id, projectId !== null && projects.has(projectId) ? projectId : NO_PROJECT_GROUP);
    threadWorkspaces.add(workspaceKeyOf(thread));
  }

  const isLiveWorkspaceKey = (key: string) => threadWorkspaces.has(key) || domain.workspacesById.get(key) !== undefined;
  const isLiveGroupKey = (key: string) =>
    workspaceScopedTabs
      ? key === NEW_WORKSPACE || isLiveWorkspaceKey(key)
      : key === NO_PROJECT_GROUP || projects.has(key);

  const regrouped = regroupTabs(
    allGroups(state),
    (threadId, groupKey) => (workspaceScopedTabs && projectKeys.has(threadId) ? groupKey : projectKeys.get(threadId)),
    (_, [first]) => first,
  );
  const groups = Object.fromEntries(Object.entries(regrouped).filter(([key]) => isLiveGroupKey(key)));

  const isActiveLive = isLiveGroupKey(activeTabGroupKey);
  const activeKey = isActiveLive ? activeTabGroupKey : workspaceScopedTabs ? NEW_WORKSPACE : NO_PROJECT_GROUP;
  const active =
    groups[activeKey] ?? groupWith(workspaceScopedTabs ? firstPageOfWorkspace(domain.threads, activeKey) : undefined);
  const isViewGone = appView?.type === 'projectSettings' && appView.projectId && !projects.has(appView.projectId);
  const selectedProject = projects.get((workspaceScopedTabs ? lastProjectId : activeKey) ?? '') ?? null;
  return {
    ...onTabBar(state, activeKey, active),
    tabGroupsByKey: withoutKey(groups, activeKey),
    appView: isActiveLive && !isViewGone ? appView : HOME,
    selectedProject,
    projectMru: touchProjectMru(projectMru, selectedProject?.id ?? null),
    ...prunedSidePanelState(state, isLiveWorkspaceKey),
  };
}
