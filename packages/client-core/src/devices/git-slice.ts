import type { Slice } from '../store/vorn-state';

export type GitSlice = {};

export const createGitSlice: Slice<GitSlice> = () => () => ({});
