import type { Slice } from '../store/vorn-state';

export type ThreadsSlice = {};

export const createThreadsSlice: Slice<ThreadsSlice> = () => () => ({});
