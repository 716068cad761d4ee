import type { ProjectUpdates, VProject } from '@vorn/gateway-api/projects';
import { vornStore } from '../../store/session/running-session';

/** `updatesOf` gets the project as it is by now. Null: it is gone, and there is nothing left to save. */
export function saveProject(projectId: string, updatesOf: (project: VProject) => ProjectUpdates) {
  const { projects, updateProject } = vornStore().getState();
  const project = projects.find(({ id }) => id === projectId);
  return project ? updateProject(projectId, updatesOf(project)) : null;
}
