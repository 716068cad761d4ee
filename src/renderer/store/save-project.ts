import type { ProjectUpdates, VProject } from '@vorn/gateway-api/projects';
import { inOneWindow } from './in-one-window';
import { vornStore } from './session/running-session';

/**
 * Saves changes to a project. `updatesOf` gets the current project, with what another window has just saved. Returns
 * null when the project is gone.
 */
export function saveProject(projectId: string, updatesOf: (project: VProject) => ProjectUpdates) {
  const { getState } = vornStore();
  const find = () => getState().projects.find(({ id }) => id === projectId);
  if (!find()) return null;
  return inOneWindow(`project ${projectId}`, async () => {
    const project = find();
    return project === undefined || getState().updateProject(projectId, updatesOf(project));
  });
}
