import { useEffect, useState } from 'react';

/** How long a button says whether its action has succeeded. */
const OUTCOME_MS = 2000;

/** Copies texts, and says for two seconds whether that succeeded. */
export function useCopy() {
  const [outcome, setOutcome] = useOutcome<'copied' | 'refused'>();
  const copy = (text: string) =>
    void navigator.clipboard.writeText(text).then(
      () => setOutcome('copied'),
      () => setOutcome('refused'),
    );
  return { copy, outcome: outcome ?? 'ready' } as const;
}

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
