import { statusOf } from '@vorn/gateway-api/http-error';
import { type NewProject, type ProjectUpdates, projects, type VProject } from '@vorn/gateway-api/projects';
import { ConfirmedValues } from '../store/confirmed-values';
import { mergeByIdLWW, newerRow, upsertRowLWW } from '../store/newest-row';
import { takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';
import { joinTexts } from '../text/join-texts';

export interface ProjectsSlice {
  /** The projects that have a name. */
  projects: readonly VProject[];
  /** Whether the list has been fetched. */
  projectsSynced: boolean;
  /** Returns whether the list is up to date. */
  fetchProjects(): Promise<boolean>;
  /** Takes a pushed project. One that has lost its name disappears from the list. */
  applyProjectUpdated(project: VProject): void;
  /** Rejects on failure. The caller tells the user. */
  createProject(input: NewProject): Promise<VProject>;
  /** Returns whether the project no longer exists. */
  deleteProject(projectId: string): Promise<boolean>;
  /**
   * Shows the change at once. Returns whether the service has saved it. If not, the change is undone. With the versions on
   * which its writer may have based it, the text in `updates` is merged with what has been written elsewhere since.
   */
  updateProject(projectId: string, updates: ProjectUpdates, known?: readonly string[]): Promise<boolean>;
}

const PATCHABLE_FIELDS = ['name', 'icon', 'description', 'instructions', 'devices'] as const;
type PatchableField = (typeof PATCHABLE_FIELDS)[number];

/** Later than any time that the service writes. */
const FOREVER = '9999';

export const createProjectsSlice: Slice<ProjectsSlice> = ({ ports, events, clock, delivery }) => {
  const inTurn = takeTurns(clock);
  const edits = new ConfirmedValues<VProject[PatchableField]>();
  /** When each removed project was last changed. Older versions don't bring it back. */
  const goneAt = new Map<string, string>();

  /** Returns the service's record with the fields that the user has just changed. */
  function withEdits(project: VProject): VProject {
    const shown = PATCHABLE_FIELDS.map((field) => [field, edits.receive(editKey(project.id, field), project[field])]);
    return { ...project, ...Object.fromEntries(shown) };
  }

  return (set, get) => {
    const isGone = ({ id, updatedAt }: VProject) => updatedAt <= (goneAt.get(id) ?? '');
    const isOutdated = ({ id, updatedAt }: VProject) => updatedAt < (get().projects.find(hasId(id))?.updatedAt ?? '');

    function drop(projectId: string, at: string) {
      goneAt.set(projectId, at);
      set(({ projects }) => ({ projects: without(projects, projectId) }));
    }

    function showField(projectId: string, field: PatchableField, value: VProject[PatchableField]) {
      const { projects } = get();
      const index = projects.findIndex(hasId(projectId));
      const project = projects[index];
      if (project && project[field] !== value) set({ projects: projects.with(index, { ...project, [field]: value }) });
    }

    /** Shows what the service has by now, and returns it. */
    async function readProjects() {
      const { items, dropped } = await projects.listAll(ports.http, { named: true });
      if (dropped > 0) events.emit('rowsDropped', { kind: 'project', count: dropped });
      const fetched = items
        .filter((project) => !isGone(project))
        .map((project) => (isOutdated(project) ? project : withEdits(project)));
      set({ projects: mergeByIdLWW(get().projects, fetched, idOf), projectsSynced: true });
      return items;
    }

    return {
      projects: [],
      projectsSynced: false,

      async fetchProjects() {
        try {
          await readProjects();
          return true;
        } catch (error) {
          ports.onHttpError('fetchProjects', error);
          return false;
        }
      },

      applyProjectUpdated(project) {
        if (isGone(project) || isOutdated(project)) return;
        if (project.name === null) drop(project.id, project.updatedAt);
        else set({ projects: upsertRowLWW(get().projects, withEdits(project), idOf) });
      },

      async createProject(input) {
        const { name = null, icon = null, description = null } = input;
        const earlier = new Set(get().projects.map(idOf));
        const findIn = (all: readonly VProject[]) =>
          all.find(
            (one) => !earlier.has(one.id) && one.name === name && one.icon === icon && one.description === description,
          ) ?? null;
        const creation = delivery.deliver('projects', {
          send: () => projects.create(ports.http, input),
          find: async () => findIn((await projects.listAll(ports.http)).items),
          told: () => findIn(get().projects),
        });
        ports.holdWindowFor?.(creation, { text: input.name ?? '', threadId: null });
        const project = await creation;
        // A push may have brought the project already, and what became of it since.
        if (!isGone(project)) {
          const latest = newerRow(get().projects.find(hasId(project.id)), project);
          set(({ projects }) => ({ projects: [...without(projects, project.id), latest] }));
        }
        return project;
      },

      async deleteProject(projectId) {
        try {
          await projects.remove(ports.http, projectId);
        } catch (error) {
          // 404 means that it is deleted already, perhaps by an earlier attempt whose answer was lost.
          if (statusOf(error) !== 404) {
            events.emit('opFailed', { op: 'deleteProject', message: 'Failed to delete project', error });
            return false;
          }
        }
        drop(projectId, FOREVER);
        void get().fetchThreads();
        return true;
      },

      async updateProject(projectId, updates, known) {
        const project = get().projects.find(hasId(projectId));
        const staged = PATCHABLE_FIELDS.flatMap((field) => {
          const to = field === 'devices' ? updates.devices && [...updates.devices] : updates[field];
          return to === undefined ? [] : { field, to };
        });
        if (!project) return false;
        if (staged.length === 0) return true;
        const saved = inTurn(async () => {
          const [text] = staged;
          if (!known || !text) return projects.patch(ports.http, projectId, updates);
          const stored = (await readProjects()).find(hasId(projectId)) ?? project;
          const joined = joinTexts(String(text.to ?? ''), String(stored[text.field] ?? ''), known);
          return projects.patch(ports.http, projectId, { [text.field]: joined.trim() ? joined : null });
        }).then(get().applyProjectUpdated);
        if (!known) ports.holdWindowFor?.(saved);
        try {
          await Promise.all(
            staged.map(({ field, to }) =>
              edits.edit(editKey(projectId, field), {
                from: project[field],
                to,
                show: (value) => showField(projectId, field, value),
                send: () => saved.then(() => undefined), // the store has received it already
              }),
            ),
          );
          return true;
        } catch (error) {
          // A deletion is pushed once, and may have been missed.
          const known = get().projects.find(hasId(projectId));
          if (known && statusOf(error) === 404) drop(projectId, known.updatedAt);
          events.emit('opFailed', { op: 'updateProject', message: 'Failed to save project', error });
          return false;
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
  return projects.some(hasId(projectId)) ? projects.filter(({ id }) => id !== projectId) : projects;
}
