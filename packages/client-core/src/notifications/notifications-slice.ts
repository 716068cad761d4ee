import type { Slice } from '../store/vorn-state';

export type NotificationsSlice = {};

export const createNotificationsSlice: Slice<NotificationsSlice> = () => () => ({});
