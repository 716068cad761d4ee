import { TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStage } from '../store/sign-in/stage';

/** Says what the user should know before they sign in. */
export function LoginNotice() {
  const isUnreachable = useStage() === 'unreachable';
  const storageWarning = useSecureStorageWarning();
  return (
    <div className="text-small flex flex-col items-center pt-3 pb-1">
      {isUnreachable && <Warning text="The gateway can't be reached." />}
      {storageWarning && <Warning text={storageWarning} />}
    </div>
  );
}

const Warning = ({ text }: { text: string }) => (
  <p role="alert" className="text-warning-ink bg-brand-ink flex max-w-96 gap-2 p-2 text-pretty">
    <TriangleAlert size={14} aria-hidden className="mt-px shrink-0" />
    {text}
  </p>
);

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
