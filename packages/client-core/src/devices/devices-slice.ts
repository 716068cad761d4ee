import type { Slice } from '../store/vorn-state';

export type DevicesSlice = {};

export const createDevicesSlice: Slice<DevicesSlice> = () => () => ({});
