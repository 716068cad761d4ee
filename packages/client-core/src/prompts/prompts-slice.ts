import type { Slice } from '../store/vorn-state';

export type PromptsSlice = {};

export const createPromptsSlice: Slice<PromptsSlice> = () => () => ({});
