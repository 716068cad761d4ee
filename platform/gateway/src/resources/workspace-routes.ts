/*
 * Registers the HTTP routes that list, read and change a user's workspaces. The handlers look
 * records up under the caller's user id. Archiving, restoring and moving go through the
 * workspaces, because the member threads have to change along, while pinning touches only the
 * workspace record. The batch routes share one helper that checks the ids before it acts on them.
 */
import { isListOf, isUuid } from '../server/fields';
import type { Gateway } from '../server/gateway';
import type { Request } from '../server/http';
import { pageOf } from '../server/pages';
import type { Caller } from '../server/sign-ins';
import type { Projects } from './projects';
import type { Workspaces } from './workspaces';

export function serveWorkspaces({ http, clock }: Gateway, workspaces: Workspaces, projects: Projects) {
  const { records } = workspaces;

  http.on('GET /api/workspaces?status&project_id&pinned&limit&offset', ({ query }, { userId }) => {
    const [status, project, pinned] = ['status', 'project_id', 'pinned'].map((name) => query.get(name));
    // A missing or empty parameter switches its filter off. With pinned=true the rows that have a
    // pinned_at stay; any other value, such as pinned=false, keeps the rows where it is null.
    const rows = records
      .list(userId)
      .filter((workspace) => !status || workspace.status === status)
      .filter((workspace) => !project || workspace.project_id === project)
      .filter(({ pinned_at }) => !pinned || (pinned_at !== null) === (pinned === 'true'));
    return pageOf(rows, query);
  });

  http.on('GET /api/workspaces/{id}', ({ params: { id } }, { userId }) => ({
    workspace: records.get(userId, id),
    thread_ids: workspaces.members(userId, id).map((thread) => thread.id),
  }));

  // Links are stored by workspace id alone, so the lookup under the user id has to come first to
  // refuse an id that this user does not have.
  http.on('GET /api/workspaces/{id}/links', ({ params }, { userId }) =>
    workspaces.links(records.get(userId, params.id).id),
  );

  http.on('GET /api/workspaces/{id}/blobs', ({ params }, { userId }) =>
    workspaces.blobs(userId, records.get(userId, params.id).id),
  );

  http.on('POST /api/workspaces/{id}/archive', ({ params }, { userId }) =>
    workspaces.setArchived(userId, params.id, true),
  );
  http.on('POST /api/workspaces/{id}/restore', ({ params }, { userId }) =>
    workspaces.setArchived(userId, params.id, false),
  );

  http.on('POST /api/workspaces/{id}/pin', ({ params }, { userId }) =>
    records.change(userId, params.id, { pinned_at: clock.timestamp() }),
  );
  http.on('POST /api/workspaces/{id}/unpin', ({ params }, { userId }) =>
    records.change(userId, params.id, { pinned_at: null }),
  );

  http.on('POST /api/workspaces/{id}/project project_id', ({ params, body }, { userId }) => {
    // A null project takes the workspace out of its project and skips the lookup. Any other id
    // must be found among the user's projects.
    const projectId = body.get('project_id', isUuid);
    return workspaces.move(userId, params.id, projectId && projects.get(userId, projectId).id);
  });

  /** Applies a change to several workspaces. An unknown id refuses the whole request before anything is changed. */
  const onEach =
    (act: (userId: string, id: string) => unknown) =>
    (request: Request, { userId }: Caller) => {
      // The set drops repeated ids. Otherwise [a, a] would ask batch-delete to remove a workspace
      // that is already gone.
      const ids = new Set(request.body.need('workspace_ids', isListOf(isUuid)));
      for (const id of ids) records.get(userId, id);
      for (const id of ids) act(userId, id);
    };
  http.on(
    'POST /api/workspaces/batch-archive workspace_ids',
    onEach((userId, id) => workspaces.setArchived(userId, id, true)),
  );
  http.on(
    'POST /api/workspaces/batch-restore workspace_ids',
    onEach((userId, id) => workspaces.setArchived(userId, id, false)),
  );
  http.on(
    'POST /api/workspaces/batch-delete workspace_ids',
    onEach((userId, id) => records.remove(userId, id)),
  );
}
