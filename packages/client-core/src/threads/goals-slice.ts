import type { Slice } from '../store/vorn-state';

export type GoalsSlice = {};

export const createGoalsSlice: Slice<GoalsSlice> = () => () => ({});
