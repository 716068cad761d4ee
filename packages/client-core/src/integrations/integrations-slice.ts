import type { Slice } from '../store/vorn-state';

export type IntegrationsSlice = {};

export const createIntegrationsSlice: Slice<IntegrationsSlice> = () => () => ({});
