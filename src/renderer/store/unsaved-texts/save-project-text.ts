import { vornStore } from '../session/running-session';

/** Saves a text of a project, as a field does (`SaveText`). Returns null when the project is gone. */
export function saveProjectText(
  projectId: string,
  field: 'name' | 'description' | 'instructions',
  text: string,
  known: readonly string[],
) {
  const { projects, updateProject } = vornStore().getState();
  return projects.some(({ id }) => id === projectId) ? updateProject(projectId, { [field]: text }, known) : null;
}
