import type { VornState } from '@vorn/client-core/store/vorn-store';
import {
  selectThreadRows,
  selectWorkspaceProjectId,
  workspaceKeyForThread,
} from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import type { VThread } from '@vorn/gateway-api/thread';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { vornStore } from '../session/running-session';
import { projectChosen } from '../sidebar/selected-project-slice';
import type { Track } from './back-and-forward';
import { leaveView, turnTo } from './page-transition';
import { draftIn, type TabPage } from './pages';
import { mostRecentThreadOfWorkspace, mostRecentWorkspaceOfProject } from './recent-threads';
import { groupKeyFor, NEW_WORKSPACE, NO_PROJECT_GROUP, showsThread } from './tab';
import { enterGroup } from './tab-groups';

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

export function createSwitchActions(set: SetAppState, get: GetAppState, track: Track): SwitchActions {
  /**
   * Shows the project's tabs, or the thread, beneath any open view. Where each workspace has its own tabs, those of the
   * present project stay: then this returns false.
   */
  function selectProject(project: VProject | null, threadId?: string): boolean {
    const state = get();
    const { appView, launchHomePending, activeTabGroupKey, workspaceScopedTabs, selectedProject } = state;
    const chosen = projectChosen(state, project);
    const stays = workspaceScopedTabs && project?.id === selectedProject?.id;
    const key = workspaceScopedTabs ? workspaceToOpen(state, project, threadId) : groupKeyFor(project);
    const entered = workspaceScopedTabs ? workspaceEntered : enterGroup;
    if (stays || key === activeTabGroupKey) set(chosen);
    else turnTo(set, get, { ...chosen, ...entered(state, key, { threadId }), appView, launchHomePending });
    return !stays;
  }

  return {
    switchWorkspace: track((key, threadId) => {
      const state = get();
      if (!state.workspaceScopedTabs) return state.openPage({ type: 'newThread' });
      if (key === state.activeTabGroupKey) return leaveView(set, get);
      turnTo(set, get, workspaceEntered(state, key, { threadId }));
    }),

    openThreadTab: track((threadId) => {
      const { workspaceScopedTabs, activeTabGroupKey, tabs, switchWorkspace, selectTab, openNewTab } = get();
      const key = workspaceScopedTabs ? workspaceKeyForThread(vornStore().getState(), threadId) : activeTabGroupKey;
      if (key !== activeTabGroupKey) return switchWorkspace(key, threadId);
      const shown = tabs.find((tab) => showsThread(tab, threadId));
      if (shown) selectTab(shown.id);
      else openNewTab({ type: 'thread', id: threadId });
    }),

    switchProject: track((project, threadId) => {
      if (selectProject(project, threadId)) leaveView(set, get);
    }),

    setSelectedProject: track((project) => void selectProject(project)),

    restoreLastProject: track(() => {
      const { selectedProject, lastProjectId, appView, switchProject } = get();
      const project = vornStore()
        .getState()
        .projects.find(({ id }) => id === lastProjectId);
      if (selectedProject || !project) return;
      switchProject(project);
      if (appView) set({ appView });
    }),
  };
}

function workspaceEntered(state: AppState, key: string, { threadId }: { threadId?: string }): Partial<AppState> {
  const domain = vornStore().getState();
  const firstPage = () => firstPageOfWorkspace(domain.threads, key);
  return { ...enterGroup(state, key, { threadId, firstPage }), ...landedWorkspacePatch(state, domain, key) };
}

/** Returns the page for the first tab of a workspace. */
export function firstPageOfWorkspace(threads: readonly VThread[], workspaceKey: string): TabPage {
  const threadId = mostRecentThreadOfWorkspace(threads, workspaceKey);
  if (threadId !== null) return { type: 'thread', id: threadId };
  return draftIn(workspaceKey === NEW_WORKSPACE ? null : workspaceKey);
}

// Where each workspace has its own tabs, a project opens with the workspace in which the user was last.

/** Returns undefined for a thread without a workspace. */
function projectKeyOfWorkspace(domain: VornState, workspaceId: string): string | undefined {
  if (!domain.workspacesById.get(workspaceId)) return undefined;
  return selectWorkspaceProjectId(domain, workspaceId) ?? NO_PROJECT_GROUP;
}

/** Returns the changes to the window's state when the user opens a workspace. */
export function landedWorkspacePatch(
  { lastWorkspaceByProject }: AppState,
  domain: VornState,
  workspaceKey: string,
): Partial<AppState> {
  const projectKey = projectKeyOfWorkspace(domain, workspaceKey);
  if (projectKey === undefined || lastWorkspaceByProject[projectKey] === workspaceKey) return {};
  return { lastWorkspaceByProject: { ...lastWorkspaceByProject, [projectKey]: workspaceKey } };
}

function workspaceToOpen({ lastWorkspaceByProject }: AppState, project: VProject | null, threadId?: string): string {
  const domain = vornStore().getState();
  if (threadId) return workspaceKeyForThread(domain, threadId);
  const rows = selectThreadRows(domain);
  const projectKey = groupKeyFor(project);
  const last = lastWorkspaceByProject[projectKey];
  if (last && projectKeyOfWorkspace(domain, last) === projectKey && mostRecentThreadOfWorkspace(rows, last))
    return last;
  return mostRecentWorkspaceOfProject(rows, project?.id ?? null) ?? NEW_WORKSPACE;
}
