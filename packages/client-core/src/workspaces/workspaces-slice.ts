import type { Slice } from '../store/vorn-state';

export type WorkspacesSlice = {};

export const createWorkspacesSlice: Slice<WorkspacesSlice> = () => () => ({});
