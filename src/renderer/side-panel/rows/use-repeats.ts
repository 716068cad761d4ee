import type { Recurrence } from '@vorn/gateway-api/triggers';
import { useEffect, useState } from 'react';

/**
 * How often something happens again, in words; null for once. Undefined for a moment: few windows need the words for cron
 * expressions, so they come when somebody does.
 */
export function useRepeats(recurrence: Recurrence | null): string | null | undefined {
  const [words, setWords] = useState<string>();
  useEffect(() => {
    if (recurrence) void import('./repeats-value').then(({ repeatsValue }) => setWords(repeatsValue(recurrence)));
  }, [recurrence]);
  return recurrence && words;
}
