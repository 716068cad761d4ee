import { useStore } from '../store/app-store';

/** Without it, what fades at a hover would still show its old colour when all else has the new one. */
const withoutFading = new CSSStyleSheet();
withoutFading.replaceSync('*, ::before, ::after { transition: none !important }');

/** Keeps the window in the scheme that the user has chosen, or in the system's. Returns a function that stops this. */
export function followColorScheme(): () => void {
  const darkSystem = matchMedia('(prefers-color-scheme: dark)');
  const apply = () => {
    const { colorSchemeOverride: scheme } = useStore.getState();
    const isDark = scheme === 'system' ? darkSystem.matches : scheme === 'dark';
    const { documentElement: root, adoptedStyleSheets } = document;
    if (root.classList.contains('dark') === isDark) return;
    document.adoptedStyleSheets = [...adoptedStyleSheets, withoutFading];
    root.classList.toggle('dark', isDark);
    getComputedStyle(root).getPropertyValue('color'); // gives all elements their new colours
    document.adoptedStyleSheets = adoptedStyleSheets;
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
