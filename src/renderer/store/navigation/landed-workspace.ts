import type { VornState } from '@vorn/client-core/store/vorn-store';
import { selectThreadRows, selectWorkspaceProjectId } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import type { AppState } from '../app-state';
import { mostRecentThreadOfWorkspace, mostRecentWorkspaceOfProject } from './recent-threads';
import { groupKeyFor, NEW_WORKSPACE, NO_PROJECT_GROUP } from './tab';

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

export function workspaceToOpen(
  { lastWorkspaceByProject }: AppState,
  domain: VornState,
  project: VProject | null,
): string {
  const rows = selectThreadRows(domain);
  const projectKey = groupKeyFor(project);
  const last = lastWorkspaceByProject[projectKey];
  if (last && projectKeyOfWorkspace(domain, last) === projectKey && mostRecentThreadOfWorkspace(rows, last))
    return last;
  return mostRecentWorkspaceOfProject(rows, project?.id ?? null) ?? NEW_WORKSPACE;
}
