import type { Slice } from '../store/vorn-state';

export type SendSlice = {};

export const createSendSlice: Slice<SendSlice> = () => () => ({});
