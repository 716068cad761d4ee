import type { Slice } from '../store/vorn-state';

export type AutomationsSlice = {};

export const createAutomationsSlice: Slice<AutomationsSlice> = () => () => ({});
