/*
 * Connects HTTP routes and one WebSocket path to the stored devices, leaving the work to Devices
 * and its records. The user id comes from the caller's sign-in, not from the request, so an id in
 * a path is looked up among that user's own devices. Two owner routes are the exception: they
 * reach across users to give devices faults or to take these away again.
 */
import { isFlag, isNumber, isObject, isOneOf, isText, readPattern } from '../server/fields';
import type { Gateway } from '../server/gateway';
import { GatewayError } from '../server/gateway-error';
import { pageOf } from '../server/pages';
import type { Devices } from './devices';

export function serveDevices({ http, sockets, signIns }: Gateway, devices: Devices) {
  const { records } = devices;

  sockets.on('/ws/tools', (socket, device) => devices.welcome(socket, device));

  http.on('GET /api/devices?limit&offset', ({ query }, { userId }) => ({
    devices: pageOf(records.list(userId), query),
  }));

  http.on(
    'PATCH /api/devices/{id} tool_approval_policy friendly_name default_workdir -',
    ({ params, body }, { userId }) => ({
      device: records.change(userId, params.id, {
        ...body.given({ friendly_name: isText, default_workdir: isText }),
        ...(body.has('tool_approval_policy') && {
          tool_approval_policy: body.need('tool_approval_policy', isOneOf('always_approve', 'always_ask')),
        }),
      }),
    }),
  );

  http.on('DELETE /api/devices/{id}', ({ params: { id } }, { userId }) => {
    // The record goes before the socket closes: the close handler in Devices then finds no record
    // and writes no presence. The sign-in has to be revoked before closeRevoked looks for sockets
    // to close.
    records.remove(userId, id);
    signIns.revoke({ userId, deviceId: id });
    sockets.closeRevoked();
  });

  http.on('POST /api/devices/worker', (_, { userId }) => ({ device: devices.lendWorker(userId) }));

  http.on('POST /api/devices/{id}/{family}/{operation} version input', ({ params, body, signal }, { userId }) => {
    const { id, family, operation } = params;
    // The dot is part of the check: under "fs", "fs.read" passes, while "git.status" and
    // "fsx.read" give 400.
    if (!operation.startsWith(`${family}.`)) {
      throw new GatewayError(400, 'INVALID_REQUEST', `"${operation}" does not belong to "${family}".`);
    }
    const request = { operation, version: body.need('version', isNumber), input: body.need('input', isObject) };
    // No workdir is passed, so run falls back to the device's default_workdir and then to "~".
    return devices.run({ userId, deviceId: id }, request, { signal });
  });

  /** Returns the devices of all users. */
  const everywhere = () =>
    records.owners().flatMap((userId) => records.list(userId).map((device) => ({ userId, ...device })));

  http.onOwner('POST /_devices device offline delayMs lacks withoutGit', ({ body }) => {
    const name = body.need('device', isText);
    const lacks = body.get('lacks', isText);
    const trouble = {
      offline: body.get('offline', isFlag) ?? false,
      delayMs: body.get('delayMs', isNumber) ?? 0,
      lacks: lacks === null ? null : readPattern(lacks),
      withoutGit: body.get('withoutGit', isFlag) ?? false,
    };
    // Slugs are unique only within one user, so a slug can name devices of several users, and all
    // of them get the faults.
    const named = everywhere().filter(({ device_id, slug }) => device_id === name || slug === name);
    if (named.length === 0) {
      const names = new Set(everywhere().map(({ slug }) => slug));
      throw new GatewayError(404, 'DEVICE_NOT_FOUND', `There are the devices ${[...names].join(', ')}.`);
    }
    // New faults replace the earlier ones as a whole. After a request with delayMs 500, one with
    // only offline true leaves no delay.
    for (const { userId, device_id } of named) devices.suffer({ userId, deviceId: device_id }, trouble);
  });

  http.onOwner('DELETE /_devices', () => {
    // For a device without faults, suffer returns early, so only devices that had some get a new
    // presence.
    for (const { userId, device_id } of everywhere()) devices.suffer({ userId, deviceId: device_id }, null);
  });
}
