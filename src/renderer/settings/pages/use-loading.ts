import { useEffect, useEffectEvent, useState } from 'react';

/** Loads a page's data when it opens, and again on request. `load` resolves to whether it succeeded. */
export function useLoading(load: () => Promise<boolean>) {
  const [state, setState] = useState<'loading' | 'loaded' | 'failed'>('loading');
  const begin = useEffectEvent(() => void load().then((isLoaded) => setState(isLoaded ? 'loaded' : 'failed')));
  useEffect(() => {
    if (state === 'loading') begin();
  }, [state]);
  return [state, () => setState('loading')] as const;
}
