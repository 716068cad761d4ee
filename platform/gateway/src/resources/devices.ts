import { isList, isNumber, isObject, isOneOf, isText } from '../frame/fields';
import type { Gateway } from '../frame/gateway';
import { pageOf } from '../frame/pages';
import { Records } from '../frame/records';
import type { Caller } from '../frame/sign-ins';
import { deviceOffline, type OperationOptions, type OperationRequest, Toolbox } from './toolbox';

export interface Device {
  device_id: string;
  slug: string;
  hostname: string | null;
  os: string | null;
  toolbox_kind: 'user' | 'headless' | 'worker' | null;
  form_factor: 'laptop' | 'desktop' | null;
  friendly_name: string | null;
  default_workdir: string | null;
  tool_approval_policy: 'always_approve' | 'always_ask';
  is_worker: boolean;
  is_online: boolean;
  last_seen_at: string | null;
  updated_at: string;
}

export type Devices = ReturnType<typeof serveDevices>;

/** A user's machines. One is there from the first time that its toolbox connects. */
export function serveDevices(gateway: Gateway) {
  const { http, sockets, signIns, clock, newId } = gateway;
  const records = new Records<Device>(gateway, {
    name: 'devices',
    id: (device) => device.device_id,
    missing: ['DEVICE_NOT_FOUND', 'This device does not exist any more.'],
    updated: (device) => ({ type: 'device.updated', device }),
    removed: ({ device_id }) => ({ type: 'device.removed', device_id }),
  });
  /** A toolbox that restarts may be here twice for a while; the last one is asked. */
  const toolboxes = new Map<string, Toolbox[]>();
  const toolboxesOf = ({ userId, deviceId }: Caller) => toolboxes.get(`${userId}/${deviceId}`) ?? [];
  const setToolboxes = ({ userId, deviceId }: Caller, connected: Toolbox[]) =>
    toolboxes.set(`${userId}/${deviceId}`, connected);

  // A gateway that was killed could not note that the devices are gone.
  for (const userId of records.owners()) {
    for (const device of records.list(userId)) {
      if (device.is_online) records.put(userId, { ...device, is_online: false });
    }
  }

  /** By its slug a device is named in texts and commands: it keeps it, and shares it with no other. */
  function newSlug(userId: string, hostname: string): string {
    const taken = records.list(userId).map(({ slug }) => slug);
    const name = hostname.toLowerCase().replace(/[^a-z0-9]+/g, '-');
    let slug = name;
    for (let count = 2; taken.includes(slug); count++) slug = `${name}-${count}`;
    return slug;
  }

  async function run(device: Caller, request: OperationRequest, options: OperationOptions) {
    const { default_workdir } = records.get(device.userId, device.deviceId);
    const toolbox = toolboxesOf(device).at(-1);
    if (!toolbox) throw deviceOffline();
    return toolbox.run(request, { ...options, workdir: options.workdir ?? default_workdir ?? '~' });
  }

  sockets.on('/ws/tools', (socket, device) => {
    const { userId, deviceId } = device;
    socket.onMessage((type, message) => {
      if (type !== 'hello') return;
      const hostname = message.need('name', isText);
      const toolbox = new Toolbox(socket, message.need('operations', isList));
      setToolboxes(device, [...toolboxesOf(device), toolbox]);
      records.put(userId, {
        ...newDevice,
        ...records.find(userId, deviceId),
        device_id: deviceId,
        slug: records.find(userId, deviceId)?.slug ?? newSlug(userId, hostname),
        hostname,
        os: message.need('platform', isText),
        is_online: true,
        last_seen_at: clock.timestamp(),
      });
      socket.send({ type: 'registered', device_id: deviceId });

      socket.onClose(() => {
        const others = toolboxesOf(device).filter((other) => other !== toolbox);
        setToolboxes(device, others);
        if (!records.find(userId, deviceId)) return;
        records.change(userId, deviceId, { is_online: others.length > 0, last_seen_at: clock.timestamp() });
      });
    });
  });

  http.on('GET /api/devices', ({ query }, { userId }) => ({ devices: pageOf(records.list(userId), query) }));

  http.on('PATCH /api/devices/{id}', ({ params, body }, { userId }) => ({
    device: records.change(userId, params.id, {
      ...body.given({ friendly_name: isText, default_workdir: isText }),
      ...(body.has('tool_approval_policy') && {
        tool_approval_policy: body.need('tool_approval_policy', isOneOf('always_approve', 'always_ask')),
      }),
    }),
  }));

  http.on('DELETE /api/devices/{id}', ({ params: { id } }, { userId }) => {
    records.remove(userId, id);
    signIns.revoke({ userId, deviceId: id });
    sockets.closeRevoked();
  });

  // There are no machines here to lend out: a worker has its place in the list and never connects.
  http.on('POST /api/devices/worker', (_, { userId }) => ({
    device:
      records.list(userId).find((device) => device.is_worker) ??
      records.put(userId, {
        ...newDevice,
        device_id: newId(),
        slug: newSlug(userId, 'worker'),
        hostname: 'worker',
        os: 'linux',
        toolbox_kind: 'worker',
        is_worker: true,
      }),
  }));

  http.on('POST /api/devices/{id}/{family}/{operation}', ({ params, body, signal }, { userId }) =>
    run(
      { userId, deviceId: params.id },
      { operation: params.operation, version: body.need('version', isNumber), input: body.need('input', isObject) },
      { signal },
    ),
  );

  return { records, run };
}

export const newDevice = {
  toolbox_kind: 'user',
  form_factor: null,
  friendly_name: null,
  default_workdir: null,
  tool_approval_policy: 'always_approve',
  is_worker: false,
  is_online: false,
  last_seen_at: null,
} as const;
