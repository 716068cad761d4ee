import type { VDevice } from '@vorn/gateway-api/devices';

// How every screen names and sorts devices.

export type DeviceKind = 'cloud' | 'server' | 'laptop' | 'desktop' | 'phone';

export function deviceKindFor({
  isWorker,
  toolboxKind,
  formFactor,
  os,
}: Pick<VDevice, 'isWorker' | 'os'> & Partial<VDevice>): DeviceKind {
  if (isWorker) return 'cloud';
  if (toolboxKind === 'headless') return 'server';
  if (formFactor) return formFactor;
  if (/ios|android/i.test(os ?? '')) return 'phone';
  return /darwin|mac/i.test(os ?? '') ? 'laptop' : 'desktop';
}

/** Whether the device can do nothing for the agent. */
export function deviceIsToolless(device: VDevice) {
  return deviceKindFor(device) === 'phone';
}

/** A worker that is not connected is "idle", since it starts when it is needed. */
export function deviceStatusFor({
  isOnline,
  isWorker,
}: Pick<VDevice, 'isOnline' | 'isWorker'>): 'online' | 'idle' | 'offline' {
  if (isOnline) return 'online';
  return isWorker ? 'idle' : 'offline';
}

/** Returns what the user calls a device, or else its host's name. Null if neither is known. */
export function deviceNameFor(device: Pick<VDevice, 'friendlyName' | 'hostname'> | null | undefined): string | null {
  return device?.friendlyName || device?.hostname || null;
}

export function deviceTitle(device: Pick<VDevice, 'friendlyName' | 'hostname' | 'slug'>): string {
  return deviceNameFor(device) ?? device.slug;
}

/** Returns what the circles call a device without a name, or one that is gone. */
export function unnamedDeviceTitle(deviceId: string): string {
  return deviceId.slice(0, 8);
}

export function deviceLabelFor(device: VDevice | null | undefined): string {
  if (device?.isWorker) return 'Cloud worker';
  return deviceNameFor(device) ?? 'Unknown device';
}

interface RosterOptions {
  /** The devices that take part in the thread at hand. */
  participantIds?: ReadonlySet<string>;
  /** When each of them joined. */
  joinSeqs?: ReadonlyMap<string, number>;
}

/** Sorts workers first, then participants in the order in which they joined, then the others in their present order. */
export function deviceRosterOrder(
  devices: readonly VDevice[],
  { participantIds = new Set(), joinSeqs = new Map() }: RosterOptions = {},
): VDevice[] {
  const place = ({ isWorker, deviceId }: VDevice) => {
    if (isWorker) return { rank: 0, joined: 0 };
    if (participantIds.has(deviceId)) return { rank: 1, joined: joinSeqs.get(deviceId) ?? -1 };
    return { rank: 2, joined: 0 };
  };
  return devices
    .map((device) => ({ device, ...place(device) }))
    .sort((a, b) => a.rank - b.rank || a.joined - b.joined)
    .map(({ device }) => device);
}
