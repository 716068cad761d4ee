import { sleep } from '@vorn/gateway-api/clock';
import { schemePreparations } from '../components/ui/use-is-dark-theme';
import { useStore } from '../store/app-store';

/** How long the window waits at most for what is drawn anew. */
const PATIENCE_MS = 400;

/** Without it, what fades at a hover would still show its old colour when all else has the new one. */
const withoutFading = new CSSStyleSheet();
withoutFading.replaceSync('*, ::before, ::after { transition: none !important }');

/** Keeps the window in the scheme that the user has chosen, or in the system's. Returns a function that stops this. */
export function followColorScheme(): () => void {
  const darkSystem = matchMedia('(prefers-color-scheme: dark)');
  const isWantedDark = () => {
    const { colorSchemeOverride: scheme } = useStore.getState();
    return scheme === 'system' ? darkSystem.matches : scheme === 'dark';
  };
  const apply = async () => {
    const isDark = isWantedDark();
    if (isShownDark() === isDark) return;
    if (schemePreparations.size > 0) {
      const drawn = [...schemePreparations].map((prepare) => prepare(isDark));
      await Promise.race([Promise.allSettled(drawn), sleep(PATIENCE_MS)]);
    }
    if (isWantedDark() === isDark) show(isDark);
  };
  void apply();
  darkSystem.addEventListener('change', apply);
  const unsubscribe = useStore.subscribe((state, before) => {
    if (state.colorSchemeOverride !== before.colorSchemeOverride) void apply();
  });
  return () => {
    darkSystem.removeEventListener('change', apply);
    unsubscribe();
  };
}

const isShownDark = () => document.documentElement.classList.contains('dark');

/** Changes all colours in one frame. */
function show(isDark: boolean) {
  const { documentElement: root, adoptedStyleSheets } = document;
  adoptedStyleSheets.push(withoutFading);
  root.classList.toggle('dark', isDark);
  getComputedStyle(root).getPropertyValue('color'); // gives all elements their new colours
  adoptedStyleSheets.pop();
}
