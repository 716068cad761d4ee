import { useCallback, useEffect, useState } from 'react';
import { useRetryOnReturn } from '../gateway/answers';
import { useSessionStore, useVornStore } from './session-scope';

const FETCHES = { asks: 'fetchAsks', catalog: 'fetchCatalog' } as const;

/**
 * Fetches a list when the page that shows it opens. The session does so whenever it connects, and again after a failure.
 */
export function useFetchedList(name: keyof typeof FETCHES, isOn = true) {
  const session = useSessionStore();
  const isMissing = useVornStore((state) => state.failedLists.has(name));
  const [hasFailed, setHasFailed] = useState(false);
  const onRetry = useCallback(async () => setHasFailed(!(await session.getState()[FETCHES[name]]())), [session, name]);
  useEffect(() => {
    if (isOn) void onRetry();
  }, [isOn, onRetry]);
  useRetryOnReturn(isOn && hasFailed, onRetry);
  return { hasFailed: hasFailed || isMissing, onRetry };
}
