import type { Slice } from '../store/vorn-state';

export type BriefingSlice = {};

export const createBriefingSlice: Slice<BriefingSlice> = () => () => ({});
