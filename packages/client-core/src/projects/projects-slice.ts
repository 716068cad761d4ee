import type { Slice } from '../store/vorn-state';

export type ProjectsSlice = {};

export const createProjectsSlice: Slice<ProjectsSlice> = () => () => ({});
