/*
 * Moves the window between groups of tabs, which belong to workspaces when workspaceScopedTabs is
 * set and to projects otherwise, and regroups tabs when their threads are closed or moved.
 * Entering another group gathers the changes in a patch that turnTo applies in one step, together
 * with the thread of the selected tab. Regrouping instead compares the tabs before and after. The
 * actions call one another through the store, and track records such a chain as one move.
 */
import { workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { withDraftsAtHome } from '../composer/written';
import { vornStore } from '../session/running-session';
import { projectChosen } from '../sidebar/selected-project-slice';
import type { Track } from './journal';
import { landedWorkspacePatch, workspaceToOpen } from './landed-workspace';
import { afterPageTransition, leaveView, turnTo } from './page-transition';
import { firstPageOfWorkspace } from './recent-threads';
import { groupKeyFor, NO_PROJECT_GROUP, showsThread } from './tab';
import { allGroups, enterGroup, regroupTabs, withGroups } from './tab-groups';
import type { GroupActions } from './tabs-slice';

export function createGroupActions(set: SetAppState, get: GetAppState, track: Track): GroupActions {
  // Calls groupOf with a thread's id and the key of its present group. The key it returns says
  // where the tab belongs, and undefined removes it.
  function regroup(groupOf: Parameters<typeof regroupTabs>[1]) {
    const before = get();
    const groups = allGroups(before);
    const regrouped = regroupTabs(groups, groupOf);
    if (regrouped === groups) return;
    set({ ...withGroups(before, regrouped), ...withDraftsAtHome(before, regrouped) });
    const { tabs, selectedTabId } = get();
    const left = new Set(tabs.map(({ id }) => id));
    // The active group's tabs are compared by tab id, so a thread whose tab went to another group
    // is closed in the session as well.
    for (const { id, page } of before.tabs) {
      if (page.type === 'thread' && !left.has(id)) vornStore().getState().closeThread(page.id);
    }
    if (selectedTabId === before.selectedTabId) return;
    afterPageTransition(set, get);
  }

  return {
    switchWorkspace: track((key, threadId) => {
      const state = get();
      if (!state.workspaceScopedTabs) return state.openPage({ type: 'newThread' });
      if (key === state.activeTabGroupKey) return leaveView(set, get);
      turnTo(set, get, workspaceEntered(state, key, threadId));
    }),

    openThreadTab: track((threadId) => {
      const { workspaceScopedTabs, activeTabGroupKey, tabs, switchWorkspace, selectTab, openNewTab } = get();
      // Without workspace tabs the key is the active one, so the thread opens among the current
      // tabs, whatever its project is.
      const key = workspaceScopedTabs ? workspaceKeyForThread(vornStore().getState(), threadId) : activeTabGroupKey;
      if (key !== activeTabGroupKey) return switchWorkspace(key, threadId);
      const shown = tabs.find((tab) => showsThread(tab, threadId));
      if (shown) selectTab(shown.id);
      else openNewTab({ type: 'thread', id: threadId });
    }),

    switchProject: track((project, threadId) => {
      const state = get();
      const chosen = projectChosen(state, project);
      if (state.workspaceScopedTabs) {
        set(chosen);
        // The state was read before the set, so this still compares with the earlier project.
        // Choosing the same project again switches no workspace.
        if (project?.id === state.selectedProject?.id) return;
        const domain = vornStore().getState();
        const key = threadId ? workspaceKeyForThread(domain, threadId) : workspaceToOpen(state, domain, project);
        return state.switchWorkspace(key, threadId);
      }
      const key = groupKeyFor(project);
      if (key === state.activeTabGroupKey) set({ ...chosen, appView: null, launchHomePending: false });
      else turnTo(set, get, { ...chosen, ...enterGroup(state, key, { threadId }) });
    }),

    setSelectedProject: track((project) => {
      const state = get();
      const { appView, launchHomePending, activeTabGroupKey, workspaceScopedTabs, selectedProject } = state;
      const chosen = projectChosen(state, project);
      const isSame = workspaceScopedTabs && project?.id === selectedProject?.id;
      const key = !workspaceScopedTabs ? groupKeyFor(project) : workspaceToOpen(state, vornStore().getState(), project);
      if (isSame || key === activeTabGroupKey) return set(chosen);
      const entered = workspaceScopedTabs ? workspaceEntered(state, key) : enterGroup(state, key);
      // The view and the pending home come last, because turnTo would otherwise clear both. So the
      // project changes beneath an open view, unlike in switchProject.
      turnTo(set, get, { ...chosen, ...entered, appView, launchHomePending });
    }),

    restoreLastProject: track(() => {
      const { selectedProject, lastProjectId, appView, switchProject } = get();
      const project = vornStore()
        .getState()
        .projects.find(({ id }) => id === lastProjectId);
      if (selectedProject || !project) return;
      switchProject(project);
      // Switching the project has closed the view, so the one read beforehand is put back.
      if (appView) set({ appView });
    }),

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
  };
}

/**
 * Returns the changes without setting them, so that a caller can merge them into a single turnTo.
 * They include the workspace as its project's last one, unless that is already noted.
 */
function workspaceEntered(state: AppState, key: string, threadId?: string): Partial<AppState> {
  const domain = vornStore().getState();
  const firstPage = () => firstPageOfWorkspace(domain.threads, key);
  return { ...enterGroup(state, key, { threadId, firstPage }), ...landedWorkspacePatch(state, domain, key) };
}
