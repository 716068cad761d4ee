import type { Slice } from '../store/vorn-state';

export type CostsSlice = {};

export const createCostsSlice: Slice<CostsSlice> = () => () => ({});
