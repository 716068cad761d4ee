import type { ProjectUpdates } from '@vorn/gateway-api/projects';
import { vornStore } from '../../store/session/running-session';

/** Null: the project is gone, and there is nothing left to save. */
export function saveProject(projectId: string, updates: ProjectUpdates): Promise<boolean> | null {
  const { projects, updateProject } = vornStore().getState();
  return projects.some(({ id }) => id === projectId) ? updateProject(projectId, updates) : null;
}
