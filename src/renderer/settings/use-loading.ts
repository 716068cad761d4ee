import { useEffect, useEffectEvent, useState } from 'react';
import { useRetryOnReturn } from '../store/gateway/answers';

/**
 * Loads a page's data when it opens, again on request, and after an outage in which that failed. `load` resolves to
 * whether it succeeded.
 */
export function useLoading(load: () => Promise<boolean>) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const begin = useEffectEvent(() => void load().then((isLoaded) => setState(isLoaded ? 'loaded' : 'failed')));
  useEffect(() => {
    if (state === 'loading') begin();
  }, [state]);
  const loadAgain = () => setState('loading');
  useRetryOnReturn(state === 'failed', loadAgain);
  return [state, loadAgain] as const;
}
