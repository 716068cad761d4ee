import type { Slice } from '../store/vorn-state';

export type AsksSlice = {};

export const createAsksSlice: Slice<AsksSlice> = () => () => ({});
