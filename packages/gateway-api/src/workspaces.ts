/*
 * Reads workspaces and what belongs to them from the gateway, and changes their state. Each call
 * goes through the `HttpPort` it is given and keeps no state here. Replies that are read pass
 * through a schema first, which renames most wire members to camelCase, and a single-record reply
 * that does not fit rejects the call. Changes to one workspace return the record from the reply,
 * while batch changes return nothing.
 */
import { apiPath, query } from './api-path';
import { BlobRefWireSchema, readBlob } from './blobs';
import type { HttpPort } from './http-port';
import { fetchAllPages, parsePage } from './read-lists';
import { nullable, nullableString, uuid, writtenAt } from './wire';
import { z } from './z';

/**
 * There is no fallback here: a status other than these two fails the workspace record that holds
 * it.
 */
const WorkspaceStatusSchema = z.enum(['active', 'archived']);
type WorkspaceStatus = z.infer<typeof WorkspaceStatusSchema>;

/** The threads that work on one piece of work. */
export const WorkspaceSchema = z
  .object({
    id: uuid,
    project_id: nullableString,
    title: nullableString,
    status: WorkspaceStatusSchema,
    device_workdirs: z.record(z.string(), z.string()).default({}),
    current_device_id: nullableString,
    pinned_at: nullableString,
    updated_at: writtenAt,
    delete_after: nullableString,
  })
  .transform((wire) => ({
    id: wire.id,
    projectId: wire.project_id,
    title: wire.title,
    status: wire.status,
    /** By device id. */
    deviceWorkdirs: wire.device_workdirs,
    currentDeviceId: wire.current_device_id,
    pinnedAt: wire.pinned_at,
    updatedAt: wire.updated_at,
    /** Set on a workspace that has been deleted. */
    deleteAfter: wire.delete_after,
  }));
export type Workspace = z.infer<typeof WorkspaceSchema>;

/**
 * The outer record has no transform, so `thread_ids` keeps its wire name while the nested
 * workspace is already converted.
 */
export const WorkspaceDetailSchema = z.object({ workspace: WorkspaceSchema, thread_ids: z.array(uuid) });
type WorkspaceDetail = z.infer<typeof WorkspaceDetailSchema>;

/** Something outside that the workspace's threads have come across: an issue, a pull request, a page. */
export const ReferenceRowSchema = z
  .object({
    kind: z.string(),
    key: z.string(),
    data: nullable(z.record(z.string(), z.unknown())),
    sighting_count: z.number().default(0),
  })
  .transform((wire) => ({ kind: wire.kind, key: wire.key, data: wire.data, sightingCount: wire.sighting_count }));

/**
 * `ref` has been through its own transform by the time this one runs, so it is passed on as it is.
 */
export const WorkspaceLinkSchema = z
  .object({
    kind: z.string(),
    key: z.string(),
    role: z.string(),
    linked_at: z.string(),
    ref: ReferenceRowSchema,
  })
  .transform((wire) => ({
    kind: wire.kind,
    key: wire.key,
    role: wire.role,
    linkedAt: wire.linked_at,
    ref: wire.ref,
  }));
export type WorkspaceLink = z.infer<typeof WorkspaceLinkSchema>;

/**
 * The extension starts from the wire schema because a schema that ends in a transform has no
 * `extend`. `readBlob` then converts the shared members, and only the creation time is added here.
 */
export const WorkspaceBlobSchema = BlobRefWireSchema.extend({ created_at: z.string() }).transform((wire) => ({
  ...readBlob(wire),
  createdAt: wire.created_at,
}));
export type WorkspaceBlob = z.infer<typeof WorkspaceBlobSchema>;

/**
 * Shared by `list` and `listAll`; the pinned filter and the paging position belong to `list`
 * alone.
 */
interface WorkspaceFilters {
  status?: WorkspaceStatus;
  projectId?: string;
}

async function get(http: HttpPort, workspaceId: string): Promise<WorkspaceDetail> {
  return WorkspaceDetailSchema.parse(await http.json('GET', apiPath`/api/workspaces/${workspaceId}`));
}

async function links(http: HttpPort, workspaceId: string): Promise<WorkspaceLink[]> {
  const json = await http.json('GET', apiPath`/api/workspaces/${workspaceId}/links`);
  // The reply is a bare array without an envelope, and one link that does not fit fails the whole
  // call.
  return z.array(WorkspaceLinkSchema).parse(json);
}

async function blobs(http: HttpPort, workspaceId: string): Promise<WorkspaceBlob[]> {
  const json = await http.json('GET', apiPath`/api/workspaces/${workspaceId}/blobs`);
  return z.array(WorkspaceBlobSchema).parse(json);
}

/**
 * Makes a single request, so `limit` and `offset` are the caller's to advance; `listAll` does the
 * paging itself. One malformed workspace rejects the entire list.
 */
async function list(
  http: HttpPort,
  filters: WorkspaceFilters & { pinned?: boolean; limit?: number; offset?: number } = {},
): Promise<Workspace[]> {
  const { status, projectId, pinned, limit, offset } = filters;
  const search = query({ status, project_id: projectId, pinned, limit, offset });
  return z.array(WorkspaceSchema).parse(await http.json('GET', `/api/workspaces${search}`));
}

/**
 * `fetchAllPages` supplies the offset and limit of each request, while the filters stay the same
 * throughout, so all pages come from the same selection. The last argument tells it that a
 * workspace is identified by its id.
 */
function listAll(http: HttpPort, { status, projectId }: WorkspaceFilters = {}) {
  return fetchAllPages(
    async (offset, limit) => {
      const search = query({ limit, offset, status, project_id: projectId });
      return parsePage(await http.json('GET', `/api/workspaces${search}`), null, WorkspaceSchema, 'workspaces');
    },
    ({ id }) => id,
  );
}

/**
 * Resolves to the workspace as the reply describes it, so a caller can replace its copy without
 * another request.
 */
async function archive(http: HttpPort, workspaceId: string): Promise<Workspace> {
  return WorkspaceSchema.parse(await http.json('POST', apiPath`/api/workspaces/${workspaceId}/archive`));
}

async function restore(http: HttpPort, workspaceId: string): Promise<Workspace> {
  return WorkspaceSchema.parse(await http.json('POST', apiPath`/api/workspaces/${workspaceId}/restore`));
}

/**
 * The reply is awaited but not read: a failed request rejects, yet success says nothing about
 * single workspaces. A caller that needs their new state has to fetch it.
 */
async function batchArchive(http: HttpPort, workspaceIds: readonly string[]) {
  await http.json('POST', '/api/workspaces/batch-archive', { workspace_ids: workspaceIds });
}

async function batchRestore(http: HttpPort, workspaceIds: readonly string[]) {
  await http.json('POST', '/api/workspaces/batch-restore', { workspace_ids: workspaceIds });
}

async function batchDelete(http: HttpPort, workspaceIds: readonly string[]) {
  await http.json('POST', '/api/workspaces/batch-delete', { workspace_ids: workspaceIds });
}

async function setPinned(http: HttpPort, workspaceId: string, pinned: boolean): Promise<Workspace> {
  // The flag selects the last path segment, so `true` posts to `/pin` and `false` to `/unpin`,
  // with no body.
  const path = apiPath`/api/workspaces/${workspaceId}/${pinned ? 'pin' : 'unpin'}`;
  return WorkspaceSchema.parse(await http.json('POST', path));
}

/** Null takes the workspace out of its project. */
async function setProject(http: HttpPort, workspaceId: string, projectId: string | null): Promise<Workspace> {
  const path = apiPath`/api/workspaces/${workspaceId}/project`;
  return WorkspaceSchema.parse(await http.json('POST', path, { project_id: projectId }));
}

/**
 * Freezing stops members from being replaced or added, but it is shallow and does not reach into
 * the schemas.
 */
export const workspaces = Object.freeze({
  WorkspaceSchema,
  WorkspaceLinkSchema,
  WorkspaceBlobSchema,
  archive,
  batchArchive,
  batchDelete,
  batchRestore,
  blobs,
  get,
  links,
  list,
  listAll,
  restore,
  setPinned,
  setProject,
});
