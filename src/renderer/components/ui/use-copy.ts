import { useEffect, useState } from 'react';

const OUTCOME_MS = 2000;

/** Copies texts, and says for two seconds whether that succeeded. */
export function useCopy() {
  const [outcome, setOutcome] = useState<{ kind: 'copied' | 'refused' } | null>(null);
  useEffect(() => {
    if (!outcome) return;
    const timer = setTimeout(() => setOutcome(null), OUTCOME_MS);
    return () => clearTimeout(timer);
  }, [outcome]);
  const copy = (text: string) =>
    void navigator.clipboard.writeText(text).then(
      () => setOutcome({ kind: 'copied' }),
      () => setOutcome({ kind: 'refused' }),
    );
  return { copy, outcome: outcome?.kind ?? 'ready' } as const;
}
