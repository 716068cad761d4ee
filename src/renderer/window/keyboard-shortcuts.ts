import { useWindowKeys } from '../keys/use-window-keys';
import { isWindowCovered } from '../keys/window-keys';
import { cycleProject } from '../navigation/project-switcher';
import { useStore } from '../store/app-store';
import { openWorkspace, rowWithNumber } from '../store/sidebar/workspace-rows';
import { storeView } from '../store/store-view';

const hasCommandKey = ({ metaKey, ctrlKey }: KeyboardEvent) => metaKey || ctrlKey;

/**
 * The shortcuts of the signed-in window. Those in the application's menu (new thread, tabs, back and forward, settings)
 * never reach the page as keys: `followDesktop` receives them as commands. New tabs, back and forward also take the other
 * of the keys Command and Control. The tab bar and the project switcher see to theirs.
 */
export function useKeyboardShortcuts() {
  const app = useStore.getState();
  useWindowKeys('navigation', (event) => {
    if (!hasCommandKey(event) || isWindowCovered()) return false;
    const pressed = event.altKey ? !event.shiftKey && event.code : event.key;
    if (pressed === 'BracketRight') cycleProject(1);
    else if (pressed === 'BracketLeft') cycleProject(-1);
    else if (pressed === ']') app.navigateForward();
    else if (pressed === '[') app.navigateBack();
    else if (pressed === 't' && !event.repeat) app.openNewThreadTab();
    else return false;
    return true;
  });
  useWindowKeys('tickedThreads', ({ key }) => {
    if (key !== 'Escape' || useStore.getState().checkedThreadIds.size === 0) return false;
    app.clearCheckedThreads();
    return true;
  });
  useWindowKeys('shortcut', (event) => {
    if (!hasCommandKey(event) || event.altKey || isWindowCovered()) return false;
    if (event.code === 'KeyB') {
      app.toggleLeftSidebarCollapsed();
      return true;
    }
    const digit = /^Digit([1-9])$/.exec(event.code)?.[1];
    return digit !== undefined && !event.shiftKey && openNthWorkspace(Number(digit));
  });
}

/** Counts workspaces like the sidebar, which shows their numbers while the shortcut key is held. */
function openNthWorkspace(n: number): boolean {
  const row = rowWithNumber(n, storeView());
  if (row) openWorkspace(row, useStore.getState);
  return row !== undefined;
}

/** Also works while nobody is signed in. */
export function useColorSchemeShortcut() {
  useWindowKeys('shortcut', (event) => {
    if (event.code !== 'KeyD' || !hasCommandKey(event) || !event.shiftKey || event.altKey) return false;
    const isDark = document.documentElement.classList.contains('dark');
    useStore.getState().setColorSchemeOverride(isDark ? 'light' : 'dark');
    return true;
  });
}
