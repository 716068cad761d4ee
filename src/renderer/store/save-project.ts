import type { ProjectUpdates, VProject } from '@vorn/gateway-api/projects';
import { inOneWindow } from './in-one-window';
import { vornStore } from './session/running-session';

/**
 * `updatesOf` gets the project as it is by now, with what another window has just saved. Null: it is gone, and there is
 * nothing left to save.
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
