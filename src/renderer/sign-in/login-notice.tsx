import { TriangleAlert } from 'lucide-react';
import { useEffect, useState } from 'react';

/** Says what the user should know before they sign in. */
export function LoginNotice() {
  const warning = useSecureStorageWarning();
  if (!warning) return null;
  return (
    <p role="alert" className="text-small text-warning-ink bg-brand-ink mt-3 mb-1 flex max-w-96 gap-2 p-2 text-pretty">
      <TriangleAlert size={14} aria-hidden className="mt-px shrink-0" />
      {warning}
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
