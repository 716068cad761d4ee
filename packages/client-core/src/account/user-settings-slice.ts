import type { Slice } from '../store/vorn-state';

export type UserSettingsSlice = {};

export const createUserSettingsSlice: Slice<UserSettingsSlice> = () => () => ({});
