import type { Recurrence } from '@vorn/gateway-api/triggers';
import { useEffect, useState } from 'react';
import { repeatsValue } from './schedule-words';

let words: typeof import('./cron-words') | undefined;

/**
 * Returns how often something repeats, or null if it doesn't. Undefined until the words for cron expressions are
 * loaded.
 */
export function useRepeats(recurrence: Recurrence | null): string | null | undefined {
  const [, setIsLoaded] = useState(words !== undefined);
  const isCron = recurrence?.kind === 'cron';
  useEffect(() => {
    if (!isCron) return;
    void import('./cron-words').then((loaded) => {
      words = loaded;
      setIsLoaded(true);
    });
  }, [isCron]);
  return recurrence && repeatsValue(recurrence, words?.cronWords);
}
