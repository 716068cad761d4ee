import type { Slice } from '../store/vorn-state';

export type SessionSlice = {};

export const createSessionSlice: Slice<SessionSlice> = () => () => ({});
