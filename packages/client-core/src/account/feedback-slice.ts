import type { Slice } from '../store/vorn-state';

export type FeedbackSlice = {};

export const createFeedbackSlice: Slice<FeedbackSlice> = () => () => ({});
