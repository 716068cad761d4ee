import { type DeviceUpdates, devices, type ToolApprovalPolicy, type VDevice } from '@vorn/gateway-api/devices';
import { mergeByIdLWW, upsertRowLWW } from '../store/newest-row';
import { takeTurns } from '../store/take-turns';
import type { Slice } from '../store/vorn-store';

export interface DevicesSlice {
  devices: readonly VDevice[];
  /** This machine, once it is known. */
  currentDeviceId: string | null;
  /** Removed since the store began, by the user or by the gateway. */
  removedDeviceIds: ReadonlySet<string>;
  /** Returns whether the list is up to date. */
  fetchDevices(): Promise<boolean>;
  /** The gateway says which device this machine is. */
  adoptCurrentDevice(deviceId: string): void;
  upsertDevice(device: VDevice): void;
  /** This and the next two return whether the gateway has saved the change. */
  updateDevicePolicy(deviceId: string, policy: ToolApprovalPolicy): Promise<boolean>;
  updateDeviceName(deviceId: string, name: string | null): Promise<boolean>;
  updateDeviceWorkdir(deviceId: string, workdir: string | null): Promise<boolean>;
  removeDevice(deviceId: string): Promise<void>;
  /** The gateway says that the device is gone. */
  dropDevice(deviceId: string): void;
  /** Rejects on failure. The caller tells the user. */
  createWorkerDevice(): Promise<void>;
}

export const createDevicesSlice: Slice<DevicesSlice> = ({ ports, events, clock }) => {
  const inTurn = takeTurns(clock);
  let thisMachine: string | null = null;
  /** The ids of removed devices, in order. Answers to requests from before a removal may still have the device. */
  const removals: string[] = [];

  return (set, get) => {
    /** Tells the host which default folder the gateway has for this machine. */
    function announceWorkdir(deviceId: string) {
      const { currentDeviceId, devices } = get();
      const workdir = deviceId === currentDeviceId && devices.find(hasId(deviceId))?.defaultWorkdir;
      if (workdir) events.emit('currentDeviceWorkdirChanged', { workdir });
    }

    function save(...change: Parameters<typeof patch>): Promise<boolean> {
      const saved = patch(...change);
      ports.holdWindowFor?.(saved);
      return saved;
    }

    async function patch(op: string, message: string, deviceId: string, updates: DeviceUpdates) {
      const removalsBefore = removals.length;
      try {
        const device = await inTurn(() => devices.patch(ports.http, deviceId, updates));
        if (!removals.includes(deviceId, removalsBefore)) get().upsertDevice(device);
        return true;
      } catch (error) {
        events.emit('opFailed', { op, message, error });
        return false;
      }
    }

    return {
      devices: [],
      currentDeviceId: null,
      removedDeviceIds: new Set(),

      async fetchDevices() {
        const { devices: before } = get();
        const removalsBefore = removals.length;
        try {
          const { items } = await devices.listAll(ports.http);
          const { devices: local, removedDeviceIds } = get();
          const fetched = items.filter(({ deviceId }) => !removals.includes(deviceId, removalsBefore));
          // A removed device may have signed in again while the list was on its way.
          const isThere = (device: VDevice) => !removedDeviceIds.has(device.deviceId) || !before.includes(device);
          set({ devices: mergeByIdLWW(local, fetched, idOf, isThere) });
          thisMachine ??= await ports.getDeviceId();
          const current = get().currentDeviceId ?? thisMachine;
          if (current && get().devices.some(hasId(current))) {
            set({ currentDeviceId: current });
            announceWorkdir(current);
          }
          return true;
        } catch (error) {
          ports.onHttpError('fetchDevices', error);
          return false;
        }
      },

      adoptCurrentDevice(deviceId) {
        if (deviceId === get().currentDeviceId) return;
        set({ currentDeviceId: deviceId });
        announceWorkdir(deviceId);
      },

      upsertDevice(device) {
        const { devices } = get();
        const next = upsertRowLWW(devices, device, idOf);
        if (next === devices) return;
        set({ devices: next });
        announceWorkdir(device.deviceId);
      },

      updateDevicePolicy: (deviceId, toolApprovalPolicy) =>
        save('updateDevicePolicy', 'Failed to update device', deviceId, { toolApprovalPolicy }),
      updateDeviceName: (deviceId, friendlyName) =>
        patch('updateDeviceName', 'Failed to rename device', deviceId, { friendlyName }),
      updateDeviceWorkdir: (deviceId, defaultWorkdir) =>
        save('updateDeviceWorkdir', 'Failed to update workdir', deviceId, { defaultWorkdir }),

      async removeDevice(deviceId) {
        const { devices: before, removedDeviceIds: removedBefore } = get();
        const device = before.find(hasId(deviceId));
        if (!device) return;
        get().dropDevice(deviceId);
        const removalsBefore = removals.length;
        try {
          await devices.remove(ports.http, deviceId);
        } catch (error) {
          // The gateway has reported meanwhile that the device is removed, so the user has what they wanted.
          if (removals.includes(deviceId, removalsBefore)) return;
          const removedDeviceIds = new Set(get().removedDeviceIds);
          if (!removedBefore.has(deviceId)) removedDeviceIds.delete(deviceId);
          set(({ devices }) => ({ devices: upsertRowLWW(devices, device, idOf), removedDeviceIds }));
          events.emit('opFailed', { op: 'removeDevice', message: 'Failed to remove device', error });
        }
      },

      dropDevice(deviceId) {
        removals.push(deviceId);
        set(({ devices, removedDeviceIds }) => ({
          devices: without(devices, deviceId),
          removedDeviceIds: new Set(removedDeviceIds).add(deviceId),
        }));
      },

      async createWorkerDevice() {
        await devices.createWorker(ports.http);
        await get().fetchDevices();
      },
    };
  };
};

function idOf({ deviceId }: VDevice) {
  return deviceId;
}

function hasId(deviceId: string) {
  return (device: VDevice) => device.deviceId === deviceId;
}

function without(devices: readonly VDevice[], deviceId: string) {
  return devices.filter((device) => device.deviceId !== deviceId);
}
