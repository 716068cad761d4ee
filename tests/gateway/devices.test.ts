/*
 * Follows devices through the gateway from their first connection to their removal. Signing in
 * yields a client with a device id, but the device is listed only after its toolbox connects.
 * Removal is watched from several sides: the removed device's sockets and session, the device list
 * and the projects that used it.
 */
import { openGateway } from '@vorn/gateway/test-client';
import { devices } from '@vorn/gateway-api/devices';
import { projects } from '@vorn/gateway-api/projects';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test('a device is there once it has connected, and is named and told', async () => {
  const { http, client } = await signIn(await openGateway());
  const { deviceId } = client;
  expect(await devices.list(http)).toEqual([]);
  await client.connectToolbox();
  expect(await devices.listAll(http)).toMatchObject({ items: [{ deviceId, isOnline: true }], dropped: 0 });

  const updates = { friendlyName: 'Desk', defaultWorkdir: '~/work', toolApprovalPolicy: 'always_ask' } as const;
  expect(await devices.patch(http, deviceId, updates)).toMatchObject(updates);
  // Null clears the name, and the settings that are not mentioned stay as they were.
  expect(await devices.patch(http, deviceId, { friendlyName: null })).toMatchObject({ ...updates, friendlyName: null });
  // Asking twice must not create two workers: the list below holds the device and a single worker.
  await devices.createWorker(http);
  await devices.createWorker(http);
  expect(await devices.list(http)).toMatchObject([{ deviceId }, { isWorker: true, toolboxKind: 'worker' }]);
});

test('a device that is removed is signed out, and leaves the projects', async () => {
  const url = await openGateway();
  const [{ http, client }, old] = [await signIn(url), await signIn(url)];
  const { deviceId } = old.client;
  await client.connectToolbox();
  const toolbox = await old.client.connectToolbox();
  // Both devices would get the same slug, so the one that connected second has a number added.
  expect((await devices.list(http)).map(({ slug }) => slug)).toEqual(['my-box', 'my-box-2']);
  const here = { deviceId: client.deviceId, workdir: '~/garden' };
  await projects.create(http, { name: 'Garden', devices: [here, { deviceId, workdir: '~/garden' }] });

  const news = old.client.connect('/ws/notifications');
  // The socket must be open before the removal, or the notice of it could be missed.
  await news.until(({ type }) => type === 'connected');

  await devices.remove(http, deviceId);
  // Removing a device that is already gone succeeds quietly.
  await devices.remove(http, deviceId);
  await news.until(({ type }) => type === 'session.revoked');
  expect(await toolbox.closed).toBe(4001);
  await expect(devices.list(old.http)).rejects.toMatchObject({ status: 401 });
  expect(await devices.list(http)).toMatchObject([{ deviceId: client.deviceId, isOnline: true }]);
  // The project stays, and loses just the removed device.
  expect((await projects.list(http)).items).toMatchObject([{ devices: [here] }]);
  await expect(devices.patch(http, deviceId, {})).rejects.toMatchObject({ code: 'DEVICE_NOT_FOUND' });
});
