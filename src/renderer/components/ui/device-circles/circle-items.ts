import type { VDevice } from '@vorn/gateway-api/devices';
import {
  type DeviceKind,
  deviceIsToolless,
  deviceKindFor,
  deviceNameFor,
  deviceRosterOrder,
  deviceStatusFor,
  unnamedDeviceTitle,
} from '@vorn/toolbox-protocol/device-display';

export interface DeviceCircleItem {
  /** Distinguishes the orbs of a window. */
  id: string;
  /** An orb without it cannot be clicked. */
  deviceId?: string;
  kind: DeviceKind;
  title: string;
  status?: 'online' | 'idle' | 'offline';
  /** Whether the device can't take work. */
  toolless?: boolean;
}

/** Returns the devices that could continue a thread, except the one on which it runs. */
export function rosterCircleItems(
  allDevices: readonly VDevice[],
  currentDeviceId: string | null | undefined,
  idPrefix: string,
  participantIds: ReadonlySet<string> = new Set(),
  joinSeqs: ReadonlyMap<string, number> = new Map(),
): DeviceCircleItem[] {
  const candidates = allDevices.filter(
    ({ deviceId, isWorker, isOnline }) =>
      deviceId !== currentDeviceId && (isWorker || isOnline || participantIds.has(deviceId)),
  );
  return deviceRosterOrder(candidates, { participantIds, joinSeqs }).map((device) => ({
    ...circleItemFor(device),
    id: `${idPrefix}-${device.deviceId}`,
    deviceId: device.deviceId,
  }));
}

/** Returns the item for the row's first device, whose id is the device's own. */
export function circleItemFor(device: VDevice): Omit<DeviceCircleItem, 'deviceId'> {
  return {
    id: device.deviceId,
    kind: deviceKindFor(device),
    title: deviceNameFor(device) ?? unnamedDeviceTitle(device.deviceId),
    status: deviceStatusFor(device),
    toolless: deviceIsToolless(device),
  };
}
