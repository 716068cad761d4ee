import { useStore } from '../store/app-store';

/** Keeps the window in the scheme that the user has chosen, or in the system's. Returns a function that stops this. */
export function followColorScheme(): () => void {
  const darkSystem = matchMedia('(prefers-color-scheme: dark)');
  const apply = () => {
    const { colorSchemeOverride: scheme } = useStore.getState();
    const isDark = scheme === 'system' ? darkSystem.matches : scheme === 'dark';
    document.documentElement.classList.toggle('dark', isDark);
  };
  apply();
  darkSystem.addEventListener('change', apply);
  const unsubscribe = useStore.subscribe((state, before) => {
    if (state.colorSchemeOverride !== before.colorSchemeOverride) apply();
  });
  return () => {
    darkSystem.removeEventListener('change', apply);
    unsubscribe();
  };
}
