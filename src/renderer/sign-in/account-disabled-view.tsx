/*
 * Shows a lock screen with a support address that can be selected for copying. Its one button
 * looks up `signOut` in the store only when it is clicked.
 */
import { useStore } from '../store/app-store';
import { GateButton, LockScreen } from './gate';

export function AccountDisabledView() {
  return (
    <LockScreen title="Account disabled">
      <p className="text-dim mt-2">Your account has been disabled.</p>
      <p className="text-primary mt-4">
        Need help? Reach out to <span className="text-highlight select-text">{__SUPPORT_EMAIL__}</span>
      </p>
      <GateButton className="mt-10" onClick={() => useStore.getState().signOut()}>
        Back to sign in
      </GateButton>
    </LockScreen>
  );
}
