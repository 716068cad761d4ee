import type { AppSlice } from '../app-state';
import { toggleSetMember } from '../collections';

/** The cards of the settings' page for devices. */
export interface DeviceCardsSlice {
  /** The devices whose cards are open. */
  expandedDevices: ReadonlySet<string>;
  /** The device whose name is being edited. */
  editingDevice: string | null;
  toggleDeviceExpanded(deviceId: string): void;
  setEditingDevice(deviceId: string | null): void;
}

export const deviceCardsSessionDefaults = () => ({ expandedDevices: new Set<string>(), editingDevice: null });

export const createDeviceCardsSlice: AppSlice<DeviceCardsSlice> = (set) => ({
  ...deviceCardsSessionDefaults(),
  toggleDeviceExpanded: (deviceId) =>
    set(({ expandedDevices }) => ({ expandedDevices: toggleSetMember(expandedDevices, deviceId) })),
  setEditingDevice: (editingDevice) => set({ editingDevice }),
});
