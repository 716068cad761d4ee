import { useSyncExternalStore } from 'react';

const isDark = () => document.documentElement.classList.contains('dark');

/** Whether the window shows its dark scheme: the class "dark" on the root element decides. */
export const useIsDarkTheme = () => useSyncExternalStore(watchRootClass, isDark);

function watchRootClass(onChange: () => void) {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}
