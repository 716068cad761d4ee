import { useEffect, useEffectEvent, useSyncExternalStore } from 'react';

const isDark = () => document.documentElement.classList.contains('dark');

/** Whether the window shows its dark scheme: the class "dark" on the root element decides. */
export const useIsDarkTheme = () => useSyncExternalStore(watchRootClass, isDark);

function watchRootClass(onChange: () => void) {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

type Preparation = (isDark: boolean) => Promise<unknown>;

/** What has to be made anew for another scheme. */
export const schemePreparations = new Set<Preparation>();

/** For pictures that are drawn for one scheme: the window waits for them a moment before it shows the other scheme. */
export function useSchemePreparation(prepare: Preparation) {
  const onPrepare = useEffectEvent(prepare);
  useEffect(() => {
    const preparation: Preparation = (isDark) => onPrepare(isDark);
    schemePreparations.add(preparation);
    return () => void schemePreparations.delete(preparation);
  }, []);
}
