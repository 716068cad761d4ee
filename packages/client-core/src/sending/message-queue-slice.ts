import type { Slice } from '../store/vorn-state';

export type MessageQueueSlice = {};

export const createMessageQueueSlice: Slice<MessageQueueSlice> = () => () => ({});
