import { apiPath, query } from './api-path';
import { statusOf } from './http-error';
import type { HttpPort } from './http-port';
import { fetchAllPages, parsePage } from './read-lists';
import { nullableString, parseEnvelope, uuid, writtenAt } from './wire';
import { z } from './z';

const ToolApprovalPolicySchema = z.enum(['always_approve', 'always_ask']);
export type ToolApprovalPolicy = z.infer<typeof ToolApprovalPolicySchema>;

/** A machine on which the agent can act. */
export const VDeviceSchema = z
  .object({
    device_id: uuid,
    slug: z.string(),
    hostname: nullableString,
    os: nullableString,
    toolbox_kind: nullableString,
    form_factor: z.enum(['laptop', 'desktop']).nullable().catch(null),
    friendly_name: nullableString,
    default_workdir: nullableString,
    tool_approval_policy: ToolApprovalPolicySchema.catch('always_ask'),
    is_worker: z.boolean(),
    is_online: z.boolean(),
    last_seen_at: nullableString,
    updated_at: writtenAt,
  })
  .transform((wire) => ({
    deviceId: wire.device_id,
    /** The name by which the agent and its automations call the device. */
    slug: wire.slug,
    hostname: wire.hostname,
    os: wire.os,
    /** "user", "headless" (a server) or "worker"; null until a toolbox has connected that says so. */
    toolboxKind: wire.toolbox_kind,
    /** Null for virtual machines, containers and older toolboxes. */
    formFactor: wire.form_factor,
    /** The name that the user gave it. */
    friendlyName: wire.friendly_name,
    defaultWorkdir: wire.default_workdir,
    toolApprovalPolicy: wire.tool_approval_policy,
    /** A machine of the service, and not of the user. */
    isWorker: wire.is_worker,
    isOnline: wire.is_online,
    lastSeenAt: wire.last_seen_at,
    updatedAt: wire.updated_at,
  }));
export type VDevice = z.infer<typeof VDeviceSchema>;

export interface DeviceUpdates {
  toolApprovalPolicy?: ToolApprovalPolicy;
  friendlyName?: string | null;
  defaultWorkdir?: string | null;
}

async function list(http: HttpPort): Promise<VDevice[]> {
  return parseEnvelope(await http.json('GET', '/api/devices'), 'devices', z.array(VDeviceSchema));
}

function listAll(http: HttpPort) {
  return fetchAllPages(
    async (offset, limit) => {
      const json = await http.json('GET', `/api/devices${query({ limit, offset })}`);
      return parsePage(json, 'devices', VDeviceSchema, 'devices');
    },
    ({ deviceId }) => deviceId,
  );
}

async function patch(http: HttpPort, id: string, updates: DeviceUpdates): Promise<VDevice> {
  const json = await http.json('PATCH', apiPath`/api/devices/${id}`, {
    tool_approval_policy: updates.toolApprovalPolicy,
    friendly_name: updates.friendlyName,
    default_workdir: updates.defaultWorkdir,
  });
  return parseEnvelope(json, 'device', VDeviceSchema);
}

async function remove(http: HttpPort, id: string) {
  try {
    await http.json('DELETE', apiPath`/api/devices/${id}`);
  } catch (error) {
    if (statusOf(error) !== 404) throw error; // it is gone already, which is what the caller wants
  }
}

async function createWorker(http: HttpPort) {
  await http.json('POST', '/api/devices/worker', undefined, { mayTakeLong: true });
}

export const devices = Object.freeze({ VDeviceSchema, createWorker, list, listAll, patch, remove });
