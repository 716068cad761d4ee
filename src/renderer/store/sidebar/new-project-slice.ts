import type { VProject } from '@vorn/gateway-api/projects';
import type { AppSlice } from '../app-state';
import { currentRuntime, vornStore } from '../session/running-session';
import { projectDisplayTitle } from './project-title';

export interface NewProjectDraft {
  icon: string | null;
  name: string;
  description: string;
  /** The folders that the user has written, by device. */
  workdirs: ReadonlyMap<string, string>;
}

export interface NewProjectSlice {
  /** Whether the dialog for a new project is open. */
  newProjectOpen: boolean;
  /** Kept while the dialog is closed, unless it was cancelled. */
  newProjectDraft: NewProjectDraft;
  isCreatingProject: boolean;
  setNewProjectOpen(isOpen: boolean): void;
  /** Closes the dialog and empties it, or only closes it while the project is being made. */
  cancelNewProject(): void;
  editNewProject(change: Partial<NewProjectDraft>): void;
  /** Creates a project from the draft, and leaves the dialog as it is. Returns null on failure, after telling the user. */
  createNewProject(workdirs: ReadonlyMap<string, string>): Promise<VProject | null>;
}

export const newProjectSessionDefaults = () => ({
  newProjectOpen: false,
  newProjectDraft: { icon: null, name: '', description: '', workdirs: new Map() },
  isCreatingProject: false,
});

export const createNewProjectSlice: AppSlice<NewProjectSlice> = (set, get) => ({
  ...newProjectSessionDefaults(),
  setNewProjectOpen: (newProjectOpen) => set({ newProjectOpen }),
  cancelNewProject: () => set(get().isCreatingProject ? { newProjectOpen: false } : newProjectSessionDefaults()),
  editNewProject: (change) => set(({ newProjectDraft }) => ({ newProjectDraft: { ...newProjectDraft, ...change } })),

  async createNewProject(workdirs) {
    if (get().isCreatingProject) return null;
    const { icon, name, description } = get().newProjectDraft;
    const runtime = currentRuntime();
    const isOver = () => runtime !== currentRuntime();
    set({ isCreatingProject: true });
    try {
      const project = await vornStore()
        .getState()
        .createProject({
          name: projectDisplayTitle({ name }),
          icon,
          description: description.trim() || null,
          devices: [...workdirs].map(([deviceId, workdir]) => ({ deviceId, workdir })),
        });
      if (isOver()) return null;
      set(({ newProjectOpen }) => ({ ...newProjectSessionDefaults(), newProjectOpen }));
      return project;
    } catch (error) {
      if (!isOver()) get().notifyError('createProject', error, 'Failed to create project');
      return null;
    } finally {
      set({ isCreatingProject: false });
    }
  },
});
