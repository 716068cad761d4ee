import type { Gateway } from '../server/gateway';
import { Records } from '../server/records';
import type { Projects } from './projects';
import { type NewThread, participant, type Thread, type Threads } from './threads';

/** Threads that belong together. A workspace has the id of its first thread. */
export interface Workspace {
  id: string;
  project_id: string | null;
  /** Null if the title of the first thread is used. */
  title: string | null;
  status: 'active' | 'archived';
  device_workdirs: Readonly<Record<string, string>>;
  current_device_id: string | null;
  pinned_at: string | null;
  /** Set in the last update that clients get of a workspace. */
  delete_after: string | null;
  updated_at: string;
}

/** An outside thing that the work is about, like a pull request. */
export interface WorkspaceLink {
  kind: string;
  key: string;
  role: string;
  linked_at: string;
  ref: { kind: string; key: string; data: object | null; sighting_count: number };
}

export class Workspaces {
  readonly records: Records<Workspace>;

  constructor(
    private readonly gateway: Gateway,
    private readonly threads: Threads,
    projects: Projects,
  ) {
    const { store, clock } = gateway;
    this.records = new Records<Workspace>(gateway, {
      name: 'workspaces',
      id: (workspace) => workspace.id,
      missing: ['WORKSPACE_NOT_FOUND', 'This workspace no longer exists.'],
      updated: (workspace) => ({ type: 'workspace.updated', workspace }),
      removed: (workspace) => ({
        type: 'workspace.updated',
        workspace: { ...workspace, delete_after: clock.timestamp() },
      }),
    });
    threads.records.belongTo(this.records, (thread) => thread.workspace_id);
    this.records.onRemove((_, { id }) => store.write('workspace-links', id));
    projects.onRemove((userId, { id }) => {
      for (const workspace of this.records.list(userId)) {
        if (workspace.project_id === id) this.records.change(userId, workspace.id, { project_id: null });
      }
      for (const thread of threads.records.list(userId)) {
        if (thread.project_id === id) threads.records.change(userId, thread.id, { project_id: null });
      }
    });
  }

  /** Starts a thread in an existing workspace, or in a new one. An archived workspace is restored. */
  beginThread(userId: string, deviceId: string, content: Omit<NewThread, 'participants'>): Thread {
    const { id, project_id = null, workspace_id } = content;
    if (workspace_id) {
      if (this.records.get(userId, workspace_id).status === 'archived') this.setArchived(userId, workspace_id, false);
    } else {
      this.records.put(userId, {
        id,
        project_id,
        title: null,
        status: 'active',
        device_workdirs: {},
        current_device_id: deviceId,
        pinned_at: null,
        delete_after: null,
      });
    }
    const participants = [participant(deviceId)];
    return this.threads.begin(userId, { ...content, participants, workspace_id: workspace_id ?? id });
  }

  members(userId: string, id: string): Thread[] {
    return this.threads.records.list(userId).filter((thread) => thread.workspace_id === id);
  }

  setArchived(userId: string, id: string, archived: boolean): Workspace {
    const workspace = this.records.change(userId, id, { status: archived ? 'archived' : 'active' });
    this.#changeMembers(userId, id, { archived });
    return workspace;
  }

  move(userId: string, id: string, project_id: string | null): Workspace {
    const workspace = this.records.change(userId, id, { project_id });
    this.#changeMembers(userId, id, { project_id });
    return workspace;
  }

  /** Called after a thread was moved to another project. The workspace follows once all its threads are there. */
  followThreads(userId: string, id: string) {
    const [project_id = null, ...others] = new Set(this.members(userId, id).map((thread) => thread.project_id));
    if (others.length === 0) this.records.change(userId, id, { project_id });
  }

  links(id: string): readonly WorkspaceLink[] {
    return this.gateway.store.read<{ links: WorkspaceLink[] }>('workspace-links').get(id)?.links ?? [];
  }

  addLink(userId: string, id: string, link: Omit<WorkspaceLink, 'linked_at'>) {
    const { store, clock } = this.gateway;
    store.write('workspace-links', id, { links: [...this.links(id), { ...link, linked_at: clock.timestamp() }] });
    // An unchanged record makes clients fetch the links again.
    this.records.change(userId, id, {});
  }

  /** Returns all files that were attached to messages in the workspace. */
  blobs(userId: string, id: string): object[] {
    return this.members(userId, id).flatMap((thread) =>
      [...this.threads.feeds.events(thread.id)].flatMap(({ payload, timestamp }) =>
        'images' in payload ? (payload.images as object[]).map((image) => ({ ...image, created_at: timestamp })) : [],
      ),
    );
  }

  #changeMembers(userId: string, id: string, changes: Partial<Thread>) {
    for (const thread of this.members(userId, id)) this.threads.records.change(userId, thread.id, changes);
  }
}
