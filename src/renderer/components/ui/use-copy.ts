import { useOutcome } from './use-outcome';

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
