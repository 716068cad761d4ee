import { useEffect } from 'react';
import { useMarkdownSources } from '../sources';

/** Has the side panel's view of a reference got ready while its chip is on screen. */
export function useWarmReference(kind: string, refKey: string | null | undefined) {
  const { warmReference } = useMarkdownSources();
  useEffect(() => {
    if (refKey) warmReference(`${kind}:${refKey}`);
  }, [warmReference, kind, refKey]);
}
