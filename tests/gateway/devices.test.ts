import { openGateway } from '@vorn/gateway/test-client';
import { devices } from '@vorn/gateway-api/devices';
import { expect, test } from 'vitest';
import { signIn } from './sign-in';

test('a device is there once it has connected, and is named, told and removed', async () => {
  const { http, client } = await signIn(await openGateway());
  const { deviceId } = client;
  expect(await devices.list(http)).toEqual([]);
  await client.connectToolbox();
  expect(await devices.listAll(http)).toMatchObject({ items: [{ deviceId, isOnline: true }], dropped: 0 });

  const updates = { friendlyName: 'Desk', defaultWorkdir: '~/work', toolApprovalPolicy: 'always_ask' } as const;
  expect(await devices.patch(http, deviceId, updates)).toMatchObject(updates);
  expect(await devices.patch(http, deviceId, { friendlyName: null })).toMatchObject({ ...updates, friendlyName: null });
  await devices.createWorker(http);
  await devices.createWorker(http);
  expect(await devices.list(http)).toMatchObject([{ deviceId }, { isWorker: true, toolboxKind: 'worker' }]);

  await devices.remove(http, deviceId);
  await devices.remove(http, deviceId);
  expect(await devices.list(http)).toMatchObject([{ isWorker: true }]);
  await expect(devices.patch(http, deviceId, {})).rejects.toMatchObject({ code: 'DEVICE_NOT_FOUND' });
});
