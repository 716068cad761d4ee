import type { Slice } from '../store/vorn-state';

export type MessagesSlice = {};

export const createMessagesSlice: Slice<MessagesSlice> = () => () => ({});
