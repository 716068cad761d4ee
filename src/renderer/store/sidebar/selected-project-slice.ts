import type { VProject } from '@vorn/gateway-api/projects';
import type { AppSlice } from '../app-state';

export interface DirectoryUiSlice {
  selectedProject: VProject | null;
  lastProjectId: string | null;
  /** The projects that were used last, the latest first. Null stands for the threads without a project. */
  projectMru: readonly (string | null)[];
}

export const directoryUiSessionDefaults = () => ({ selectedProject: null });

export const createDirectoryUiSlice: AppSlice<DirectoryUiSlice> = () => ({
  ...directoryUiSessionDefaults(),
  lastProjectId: null,
  projectMru: [],
});

/** Returns the changes to the window's state when the user goes to a project. */
export function projectChosen(
  { projectMru }: Pick<DirectoryUiSlice, 'projectMru'>,
  project: VProject | null,
): Pick<DirectoryUiSlice, 'selectedProject' | 'lastProjectId' | 'projectMru'> {
  const lastProjectId = project?.id ?? null;
  return { selectedProject: project, lastProjectId, projectMru: touchProjectMru(projectMru, lastProjectId) };
}

const PROJECT_MRU_CAP = 100;

/** Returns the list after the project was used, or the same list if it was the latest already. */
export function touchProjectMru(mru: readonly (string | null)[], key: string | null): readonly (string | null)[] {
  if (mru[0] === key) return mru;
  return [key, ...mru.filter((other) => other !== key)].slice(0, PROJECT_MRU_CAP);
}
