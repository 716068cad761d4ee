import type { Slice } from '../store/vorn-state';

export type ReferencesSlice = {};

export const createReferencesSlice: Slice<ReferencesSlice> = () => () => ({});
