/*
 * Pins how devices are classified, named, given a status and sorted for display. The cases build
 * whole devices from one minimal offline record and override just the fields they are about.
 */
import { type VDevice, VDeviceSchema } from '@vorn/gateway-api/devices';
import { expect, test } from 'vitest';
import { deviceIsToolless, deviceKindFor, deviceLabelFor, deviceRosterOrder, deviceStatusFor } from './device-display';

/**
 * The wire record passes through the real schema, which gives the client's field names. `known` is
 * laid over the result without being parsed, so short ids such as 'A' are not checked.
 */
function device(known: Partial<VDevice>): VDevice {
  const id = '3f1c2b4a-0000-4000-8000-000000000001';
  const wire = { device_id: id, slug: 'a', is_worker: false, is_online: false, updated_at: '2026-01-01' };
  return { ...VDeviceSchema.parse(wire), ...known };
}

// The first three rows set several fields at once to fix which one wins: worker, then headless,
// then form factor, then system.
test.each<[Partial<VDevice>, ReturnType<typeof deviceKindFor>]>([
  [{ isWorker: true, toolboxKind: 'headless', os: 'ios' }, 'cloud'],
  [{ toolboxKind: 'headless', formFactor: 'laptop' }, 'server'],
  [{ toolboxKind: 'user', formFactor: 'desktop', os: 'Darwin' }, 'desktop'],
  [{ os: 'iOS 26' }, 'phone'],
  [{ os: 'Darwin' }, 'laptop'],
  [{ os: 'Windows' }, 'desktop'],
  [{ os: null }, 'desktop'],
])('%o is a %s', (known, kind) => {
  expect(deviceKindFor(device(known))).toBe(kind);
  expect(deviceIsToolless(device(known))).toBe(kind === 'phone');
});

test('a device is called and told as its user knows it', () => {
  expect(deviceLabelFor(device({ friendlyName: '', hostname: 'box' }))).toBe('box');
  expect(deviceLabelFor(device({ friendlyName: 'Desk', hostname: 'box' }))).toBe('Desk');
  expect(deviceLabelFor(device({ isWorker: true, friendlyName: 'Desk' }))).toBe('Cloud worker');
  expect([deviceLabelFor(device({})), deviceLabelFor(null)]).toEqual(['Unknown device', 'Unknown device']);
  expect([{ isOnline: true }, { isWorker: true }, {}].map((known) => deviceStatusFor(device(known)))).toEqual([
    'online',
    'idle',
    'offline',
  ]);
});

test('workers come first, then participants as they joined, then the rest as they were', () => {
  const devices = ['A', 'B', 'C', 'D', 'E'].map((deviceId) => device({ deviceId, isWorker: deviceId === 'C' }));
  const participantIds = new Set(['B', 'C', 'D']);
  // C is a participant too, but being a worker puts it first. D has no join number and counts as
  // -1, so it precedes B with 5. A and E tie and keep their order.
  const order = deviceRosterOrder(devices, { participantIds, joinSeqs: new Map([['B', 5]]) });
  expect(order.map(({ deviceId }) => deviceId).join('')).toBe('CDBAE');
});
