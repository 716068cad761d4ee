import type { NewProject, ProjectUpdates, VProject } from '@vorn/gateway-api/projects';
import type { Slice } from '../store/vorn-state';

export interface ProjectsSlice {
  /** Those that have a name. */
  projects: readonly VProject[];
  /** The list has been fetched. */
  projectsSynced: boolean;
  fetchProjects(): Promise<void>;
  /** A project that lost its name is no longer one for the user. */
  applyProjectUpdated(project: VProject): void;
  /** A failure is the caller's to show. */
  createProject(input: NewProject): Promise<VProject>;
  deleteProject(projectId: string): Promise<void>;
  updateProject(projectId: string, updates: ProjectUpdates): Promise<void>;
}

export const createProjectsSlice: Slice<ProjectsSlice> = () => () => ({}) as ProjectsSlice;
