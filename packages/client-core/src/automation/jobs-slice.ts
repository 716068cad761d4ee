import type { Slice } from '../store/vorn-state';

export type JobsSlice = {};

export const createJobsSlice: Slice<JobsSlice> = () => () => ({});
