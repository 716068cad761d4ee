/*
 * Pins what the user sees of devices and of web sites: names, kinds, status and order for the
 * former, host, monogram and colour for the latter. Device cases override fields of one parsed
 * minimal record, while site cases pass plain strings, with or without a scheme.
 */
import { type VDevice, VDeviceSchema } from '@vorn/gateway-api/devices';
import { expect, test } from 'vitest';
import { deviceIsToolless, deviceKindFor, deviceLabelFor, deviceRosterOrder, deviceStatusFor } from './device-display';
import { domainAccent, domainMonogram, hostLabel } from './site-display';

/**
 * Overrides go in after parsing, under the client's names such as `isWorker`, and replace the
 * parsed values unchecked.
 */
function device(known: Partial<VDevice>): VDevice {
  const id = '3f1c2b4a-0000-4000-8000-000000000001';
  const wire = { device_id: id, slug: 'a', is_worker: false, is_online: false, updated_at: '2026-01-01' };
  return { ...VDeviceSchema.parse(wire), ...known };
}

// A form factor beats the guess from the system: Darwin alone gives 'laptop', but with 'desktop'
// known it stays a desktop. A missing system ends as 'desktop'.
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
  // An empty name counts as none, so the host's name is used.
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
  // Ranks are C 0, B and D 1, A and E 2. Within rank 1, D's missing join number becomes -1 and
  // sorts before B's 5.
  const order = deviceRosterOrder(devices, { participantIds, joinSeqs: new Map([['B', 5]]) });
  expect(order.map(({ deviceId }) => deviceId).join('')).toBe('CDBAE');
});

test.each([
  ['https://www.example.com:8080/a?b', 'example.com', 'E'],
  ['https://docs.example.com', 'docs.example.com', 'E'],
  ['app.dev/x', 'app.dev', 'A'],
  ['www.example.com/x', 'example.com', 'E'],
  ['localhost:3000/x', 'localhost:3000', 'L'],
  ['-é7.org', '-é7.org', '7'],
  ['ü', 'ü', '?'],
])('%s is shown as %s and %s', (url, host, monogram) => {
  expect(hostLabel(url)).toBe(host);
  expect(domainMonogram(url)).toBe(monogram);
});

test('a site has the same colour everywhere, also where its hash has no positive counterpart', () => {
  expect(domainAccent('https://www.example.com/a')).toBe(domainAccent('example.com'));
  // The common 32-bit string hash with factor 31 turns this word into -2147483648, whose positive
  // value doesn't fit in 32 signed bits. A colour picked by a negative index would be undefined.
  expect(domainAccent('polygenelubricants')).toBe('#ffb224');
});
