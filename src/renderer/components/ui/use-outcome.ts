import { useEffect, useState } from 'react';

/** How long a button says whether its action has succeeded. */
const OUTCOME_MS = 2000;

/** Returns the outcome of the latest action, null after two seconds, and the function that sets it. */
export function useOutcome<Outcome extends string>() {
  const [latest, setLatest] = useState<{ outcome: Outcome } | null>(null);
  useEffect(() => {
    if (!latest) return;
    const timer = setTimeout(() => setLatest(null), OUTCOME_MS);
    return () => clearTimeout(timer);
  }, [latest]);
  return [latest?.outcome ?? null, (outcome: Outcome) => setLatest({ outcome })] as const;
}
