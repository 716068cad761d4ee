import type { Slice } from '../store/vorn-state';

export type WorkspaceContentsSlice = {};

export const createWorkspaceContentsSlice: Slice<WorkspaceContentsSlice> = () => () => ({});
