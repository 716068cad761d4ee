/*
 * Tells the user that this version is locked out, and offers the way to a newer one. The lockout
 * comes from the policy store and decides whether anything is shown, while `updateReadyVersion` in
 * the app store decides whether the button checks or installs.
 */
import { useEffect, useState } from 'react';
import { runReportIssue } from '../bug-reports/report-issue-modal';
import { openUrl } from '../components/ui/open-url';
import { useStore } from '../store/app-store';
import { restartNow } from '../store/notices/restart-now';
import { usePolicyBricks } from '../store/sign-in/stage';
import { GateButton, GateLink, LockScreen } from './gate';

/** How long the button says "Checking…". A check like this one doesn't report that it found no update. */
const CHECK_TIMEOUT_MS = 30_000;

export function UpdateRequiredView() {
  const lockout = usePolicyBricks(({ clientLockout }) => clientLockout);
  if (!lockout) return null;
  const { minVersion, currentVersion } = lockout;
  return (
    <LockScreen title="Update required" footer={<Links />}>
      <p className="text-dim mt-2 font-mono">
        {minVersion !== null && `${minVersion} required · `}
        {currentVersion} installed
      </p>
      <UpdateButton />
    </LockScreen>
  );
}

function UpdateButton() {
  const isStaged = useStore((state) => state.updateReadyVersion !== null);
  const [isChecking, setIsChecking] = useState(false);
  // Ends "Checking…" when nothing else does. The cleanup matters when a check fails early: if one
  // fails after 5 seconds and the next starts at 10, a timer left over from the first would end
  // the second after 20 seconds instead of 30.
  useEffect(() => {
    if (!isChecking) return;
    const timer = setTimeout(() => setIsChecking(false), CHECK_TIMEOUT_MS);
    return () => clearTimeout(timer);
  }, [isChecking]);

  const check = async () => {
    setIsChecking(true);
    try {
      // Success leaves `isChecking` set: the button then waits for a staged update or the timeout.
      // Only a rejection resets it at once.
      await desktopBridge.checkForUpdate();
    } catch (error) {
      console.error('[lockout] checkForUpdate failed:', error);
      useStore.getState().addToast({
        title: 'Auto-updater unavailable',
        description: `This build of Vorn has no auto-updater. Install the latest from ${new URL(__DOWNLOAD_PAGE__).host}.`,
        type: 'error',
        outlivesSession: true,
      });
      setIsChecking(false);
    }
  };

  // A staged update goes before a running check, so the button can be used as soon as the version
  // arrives.
  if (isStaged) {
    return (
      <GateButton className="mt-10" onClick={restartNow(useStore.getState).onClick}>
        Restart to install
      </GateButton>
    );
  }
  return (
    <GateButton className="mt-10" disabled={isChecking} onClick={check}>
      {isChecking ? 'Checking…' : 'Check for updates'}
    </GateButton>
  );
}

function Links() {
  return (
    <>
      <GateLink onClick={runReportIssue}>Report a bug</GateLink>
      <span aria-hidden="true">·</span>
      <GateLink onClick={() => openUrl(__HOME_PAGE__)}>{new URL(__HOME_PAGE__).host}</GateLink>
    </>
  );
}
