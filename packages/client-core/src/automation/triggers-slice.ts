import type { Slice } from '../store/vorn-state';

export type TriggersSlice = {};

export const createTriggersSlice: Slice<TriggersSlice> = () => () => ({});
