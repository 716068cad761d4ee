import { useWindowKeys } from '../keys/use-window-keys';
import { isWindowCovered } from '../keys/window-keys';
import { useStore } from '../store/app-store';
import { selectIsPanelShown } from '../store/navigation/columns-slice';

/** The shortcuts that the panel's buttons show. */
export function useSidePanelKeys(threadId: string) {
  useWindowKeys('agent', ({ code, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (code !== 'KeyB' || !(ctrlKey || metaKey) || !altKey) return false;
    const state = useStore.getState();
    if (shiftKey) state.setSidePanelExpanded(threadId, !(state.sidePanelExpanded && selectIsPanelShown(state)));
    else state.toggleSidePanelOpen(threadId);
    return true;
  });
}

/** The shortcut that folds the lists of the overview, and unfolds them. */
export function useFoldKey(onFold: () => void, enabled: boolean) {
  useWindowKeys(
    'navigation', // in a later turn, the browser would already have the key
    ({ code, ctrlKey, metaKey, altKey, shiftKey }) => {
      if (code !== 'KeyJ' || !(ctrlKey || metaKey) || altKey || shiftKey || isWindowCovered()) return false;
      onFold();
      return true;
    },
    { enabled },
  );
}
