import type { HttpPort } from '@vorn/gateway-api/http-port';
import { useEffect, useReducer, useState } from 'react';
import { useDeferredLoading } from '../../components/ui/motion/loading';
import { logHttpError } from '../../store/gateway/log-http-error';
import { useRetryOnReturn } from '../../store/gateway/reachability';
import { useSessionRuntime } from '../../store/session/session-scope';

const LATE_MS = 250;

type Load<Query, Answer> = (http: HttpPort, query: Query, signal: AbortSignal) => Promise<Answer>;

/**
 * Asks the gateway for usage whenever `query` is another object. What was shown before stays until the answer arrives
 * or is late, so that quick steps between periods don't flicker.
 */
export function useUsage<Query, Answer>(label: string, load: Load<Query, Answer>, query: Query) {
  const { http } = useSessionRuntime();
  /** The answer is null after a failure. */
  const [latest, setLatest] = useState<{ query: Query; answer: Answer | null } | null>(null);
  const [retries, retry] = useReducer((count: number) => count + 1, 0);
  useRetryOnReturn(latest?.answer === null, retry);

  // biome-ignore lint/correctness/useExhaustiveDependencies: asks again after an outage
  useEffect(() => {
    const abort = new AbortController();
    const settle = (answer: Answer | null) => {
      if (!abort.signal.aborted) setLatest({ query, answer });
    };
    load(http, query, abort.signal).then(settle, (error) => {
      if (!abort.signal.aborted) logHttpError(label, error);
      settle(null);
    });
    return () => abort.abort();
  }, [http, label, load, query, retries]);

  const isLate = useDeferredLoading(latest?.query !== query, LATE_MS);
  return { shown: isLate ? null : latest, isLate };
}
