import { TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStage } from '../store/sign-in/stage';

/** Says why the user has to sign in, or what they should know before they do. */
export function LoginNotice() {
  const stage = useStage();
  const storageWarning = useSecureStorageWarning();
  return (
    <div className="text-small flex flex-col items-center pt-3 pb-1">
      {stage === 'unreachable' && <Warning text="The gateway can't be reached." />}
      {stage === 'expired' && (
        <p role="status" className="text-muted bg-brand-ink p-2">
          Your sign-in has ended. Sign in to go on where you were.
        </p>
      )}
      {storageWarning && <Warning text={storageWarning} />}
    </div>
  );
}

function Warning({ text }: { text: string }) {
  return (
    <p role="alert" className="text-warning-ink bg-brand-ink flex max-w-94 gap-2 p-2 text-pretty">
      <TriangleAlert size={14} aria-hidden className="mt-px shrink-0" />
      {text}
    </p>
  );
}

/** Returns advice when this machine has no safe place to store the sign-in, else null. */
function useSecureStorageWarning(): string | null {
  const [warning, setWarning] = useState<string | null>(null);
  useEffect(() => {
    desktopBridge.getSecureStorageStatus().then(
      (status) => setWarning(status.available ? null : status.message),
      (error) => console.error('[sign-in] nobody knows whether secrets are safe here:', error),
    );
  }, []);
  return warning;
}
