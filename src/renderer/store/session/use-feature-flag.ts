import { useVornStore } from './session-scope';

/** Whether the signed-in user has the feature. One that the gateway does not name is off. */
export const useFeatureFlag = (name: string): boolean => useVornStore((state) => state.featureFlags[name] ?? false);
