import type { AppSlice } from '../app-state';

export interface OnboardingSlice {
  /** Whether each user has completed the onboarding, as the gateway last said. */
  onboardingByUser: Readonly<Record<string, boolean>>;
  /** The signed-in user's answer; null while it is not known. */
  hasCompletedOnboarding: boolean | null;
  onboardingUserKey: string | null;
  /** Shows the saved value until the gateway has answered. */
  initOnboarding(userKey: string | null): void;
  setOnboardingFromServer(completed: boolean): void;
}

export const onboardingSessionDefaults = () => ({ hasCompletedOnboarding: null, onboardingUserKey: null });

export const createOnboardingSlice: AppSlice<OnboardingSlice> = (set) => ({
  ...onboardingSessionDefaults(),
  onboardingByUser: {},
  initOnboarding: (userKey) =>
    set(({ onboardingByUser }) => ({
      onboardingUserKey: userKey,
      hasCompletedOnboarding: userKey === null ? null : (onboardingByUser[userKey] ?? null),
    })),
  setOnboardingFromServer: (completed) =>
    set(({ onboardingByUser, onboardingUserKey: userKey }) => ({
      hasCompletedOnboarding: completed,
      ...(userKey !== null && { onboardingByUser: { ...onboardingByUser, [userKey]: completed } }),
    })),
});
