import { type NewProject, type ProjectUpdates, projects, type VProject } from '@vorn/gateway-api/projects';
import { ConfirmedValues } from '../store/confirmed-values';
import { mergeByIdLWW, upsertRowLWW } from '../store/newest-row';
import type { Slice } from '../store/vorn-state';

export interface ProjectsSlice {
  /** Those that have a name. */
  projects: VProject[];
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

const PATCHABLE_FIELDS = ['name', 'icon', 'description', 'instructions', 'devices'] as const;
type PatchableField = (typeof PATCHABLE_FIELDS)[number];

export const createProjectsSlice: Slice<ProjectsSlice> = ({ ports, events }) => {
  const edits = new ConfirmedValues<VProject[PatchableField]>();

  /** The service's record as the screen shows it: with the fields that the user has just changed. */
  function withEdits(project: VProject): VProject {
    const shown = PATCHABLE_FIELDS.map((field) => [field, edits.receive(editKey(project.id, field), project[field])]);
    return { ...project, ...Object.fromEntries(shown) };
  }

  return (set, get) => {
    function showField(projectId: string, field: PatchableField, value: VProject[PatchableField]) {
      const { projects } = get();
      const index = projects.findIndex(hasId(projectId));
      const project = projects[index];
      if (project && project[field] !== value) set({ projects: projects.with(index, { ...project, [field]: value }) });
    }

    return {
      projects: [],
      projectsSynced: false,

      async fetchProjects() {
        const idsBefore = new Set(get().projects.map(idOf));
        try {
          const { items, dropped } = await projects.listAll(ports.http, { named: true });
          if (dropped > 0) events.emit('rowsDropped', { kind: 'project', count: dropped });
          const { projects: local } = get();
          const stored = new Set(local);
          const storedIds = new Set(local.map(idOf));
          // What was deleted while the list was on its way may still be in it.
          const fetched = items.filter(({ id }) => storedIds.has(id) || !idsBefore.has(id));
          const merged = mergeByIdLWW(local, fetched, idOf);
          set({
            projects: merged.map((project) => (stored.has(project) ? project : withEdits(project))),
            projectsSynced: true,
          });
        } catch (error) {
          ports.onHttpError('fetchProjects', error);
        }
      },

      applyProjectUpdated(project) {
        const { projects } = get();
        const stored = projects.find(hasId(project.id));
        if (stored && stored.updatedAt > project.updatedAt) return;
        if (project.name !== null) set({ projects: upsertRowLWW(projects, withEdits(project), idOf) });
        else if (stored) set({ projects: without(projects, project.id) });
      },

      async createProject(input) {
        const project = await projects.create(ports.http, input);
        set(({ projects }) => ({ projects: [...without(projects, project.id), project] }));
        return project;
      },

      async deleteProject(projectId) {
        try {
          await projects.remove(ports.http, projectId);
          set(({ projects }) => ({ projects: without(projects, projectId) }));
          void get().fetchThreads();
        } catch (error) {
          events.emit('opFailed', { op: 'deleteProject', message: 'Failed to delete project', error });
        }
      },

      async updateProject(projectId, updates) {
        const project = get().projects.find(hasId(projectId));
        const staged = PATCHABLE_FIELDS.flatMap((field) => {
          const to = field === 'devices' ? updates.devices && [...updates.devices] : updates[field];
          return to === undefined ? [] : { field, to };
        });
        if (!project || staged.length === 0) return;
        const saved = projects.patch(ports.http, projectId, updates).then((answer) => {
          if (get().projects.some(hasId(projectId))) get().applyProjectUpdated(answer);
          return undefined;
        });
        try {
          await Promise.all(
            staged.map(({ field, to }) =>
              edits.edit(editKey(projectId, field), {
                from: project[field],
                to,
                show: (value) => showField(projectId, field, value),
                send: () => saved,
              }),
            ),
          );
        } catch (error) {
          events.emit('opFailed', { op: 'updateProject', message: 'Failed to save project', error });
        }
      },
    };
  };
};

function editKey(projectId: string, field: PatchableField) {
  return `${projectId}:${field}`;
}

function idOf({ id }: VProject) {
  return id;
}

function hasId(projectId: string) {
  return ({ id }: VProject) => id === projectId;
}

function without(projects: readonly VProject[], projectId: string) {
  return projects.filter(({ id }) => id !== projectId);
}
