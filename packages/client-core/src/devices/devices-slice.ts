import type { ToolApprovalPolicy, VDevice } from '@vorn/gateway-api/devices';
import type { Slice } from '../store/vorn-state';

export interface DevicesSlice {
  devices: readonly VDevice[];
  /** This machine, once it is known. */
  currentDeviceId: string | null;
  /** Removed since the store began, by the user or by the gateway. */
  removedDeviceIds: ReadonlySet<string>;
  fetchDevices(): Promise<void>;
  /** The gateway says which device this machine is. */
  adoptCurrentDevice(deviceId: string): void;
  upsertDevice(device: VDevice): void;
  updateDevicePolicy(deviceId: string, policy: ToolApprovalPolicy): Promise<void>;
  updateDeviceName(deviceId: string, name: string | null): Promise<void>;
  updateDeviceWorkdir(deviceId: string, workdir: string | null): Promise<void>;
  removeDevice(deviceId: string): Promise<void>;
  /** The gateway says that the device is gone. */
  dropDevice(deviceId: string): void;
  /** A failure is the caller's to show. */
  createWorkerDevice(): Promise<void>;
}

export const createDevicesSlice: Slice<DevicesSlice> = () => () => ({}) as DevicesSlice;
