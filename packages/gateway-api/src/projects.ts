/*
 * Lists, creates, changes and deletes projects through the HTTP port that each call receives;
 * nothing is kept between calls. Answers that carry projects go through one schema, which turns
 * the wire's snake_case into camelCase, while request bodies are put together by hand in the
 * opposite direction. A field added to a project therefore has to be added on both sides.
 */
import { apiPath, query } from './api-path';
import type { HttpPort } from './http-port';
import { fetchAllPages, LIST_PAGE_SIZE, type ParsedList, parsePage } from './read-lists';
import { nullableString, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

/** A device of a project, and the folder in which the project lies there. */
export const ProjectDeviceSchema = z
  .object({ device_id: uuid, workdir: z.string() })
  .transform((wire) => ({ deviceId: wire.device_id, workdir: wire.workdir }));
type ProjectDevice = z.infer<typeof ProjectDeviceSchema>;

export const VProjectSchema = z
  .object({
    id: uuid,
    name: nullableString,
    icon: nullableString,
    description: nullableString,
    instructions: nullableString,
    created_at: nullableString,
    updated_at: writtenAt,
    devices: z.array(ProjectDeviceSchema),
  })
  .transform((wire) => ({
    id: wire.id,
    name: wire.name,
    icon: wire.icon,
    description: wire.description,
    /** What the agent is told in each of the project's threads. */
    instructions: wire.instructions,
    devices: wire.devices,
    createdAt: wire.created_at,
    updatedAt: wire.updated_at,
  }));
export type VProject = z.infer<typeof VProjectSchema>;

export interface NewProject {
  name?: string | null;
  icon?: string | null;
  description?: string | null;
  devices: readonly ProjectDevice[];
}

/**
 * Instructions can be set by an update alone: `create` neither accepts nor sends them.
 */
export type ProjectUpdates = Partial<NewProject> & { instructions?: string | null };

interface ProjectFilter {
  /** True for projects with a name, false for those without. All when absent. */
  named?: boolean;
}

/**
 * Reads a single page. A limit of 0 counts as absent, because `||` replaces it with
 * `LIST_PAGE_SIZE`.
 */
async function list(http: HttpPort, filter: ProjectFilter & { limit?: number } = {}): Promise<ParsedList<VProject>> {
  const json = await http.json(
    'GET',
    `/api/projects${query({ limit: filter.limit || LIST_PAGE_SIZE, named: filter.named })}`,
  );
  return parsePage(json, 'projects', VProjectSchema, 'projects');
}

/**
 * The filter goes along with each page request, so that all offsets count within the same
 * selection.
 */
function listAll(http: HttpPort, { named }: ProjectFilter = {}) {
  return fetchAllPages(
    async (offset, limit) => {
      const json = await http.json('GET', `/api/projects${query({ limit, offset, named })}`);
      return parsePage(json, 'projects', VProjectSchema, 'projects');
    },
    ({ id }) => id,
  );
}

/**
 * Absent texts are sent as explicit nulls, unlike in `patch`, where absent and null have to stay
 * apart.
 */
async function create(http: HttpPort, project: NewProject): Promise<VProject> {
  const json = await http.json('POST', '/api/projects', {
    name: project.name ?? null,
    icon: project.icon ?? null,
    description: project.description ?? null,
    devices: toDeviceWireBodies(project.devices),
  });
  return parseEnvelope(json, 'project', VProjectSchema);
}

/**
 * A field missing from `updates` stays undefined here, and null is passed on as null, so callers
 * must not fill gaps with null. An empty device list is truthy and goes out as an empty list, not
 * as an absent one.
 */
async function patch(http: HttpPort, id: string, updates: ProjectUpdates): Promise<VProject> {
  const json = await http.json('PATCH', apiPath`/api/projects/${id}`, {
    name: updates.name,
    icon: updates.icon,
    description: updates.description,
    instructions: updates.instructions,
    devices: updates.devices && toDeviceWireBodies(updates.devices),
  });
  return parseEnvelope(json, 'project', VProjectSchema);
}

async function remove(http: HttpPort, id: string) {
  await http.json('DELETE', apiPath`/api/projects/${id}`);
}

/**
 * Reverses the renaming in `ProjectDeviceSchema`. Picking the two members also keeps any further
 * ones on a caller's object out of the request.
 */
function toDeviceWireBodies(devices: readonly ProjectDevice[]) {
  return devices.map(({ deviceId, workdir }) => ({ device_id: deviceId, workdir }));
}

export const projects = Object.freeze({ VProjectSchema, create, list, listAll, patch, remove });
