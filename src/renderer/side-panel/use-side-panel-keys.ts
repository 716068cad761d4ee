import { useWindowKeys } from '../keys/use-window-keys';
import { useStore } from '../store/app-store';

/** The shortcuts that the panel's buttons show. They belong to the thread in view, also while the panel covers it. */
export function useSidePanelKeys(threadId: string, isActive: boolean) {
  useWindowKeys(
    'agent',
    ({ code, ctrlKey, metaKey, altKey, shiftKey }) => {
      if (code !== 'KeyB' || !(ctrlKey || metaKey) || !altKey) return false;
      const { sidePanelExpanded, setSidePanelExpanded, toggleSidePanelOpen } = useStore.getState();
      if (shiftKey) setSidePanelExpanded(threadId, !sidePanelExpanded);
      else toggleSidePanelOpen(threadId);
      return true;
    },
    { enabled: isActive },
  );
}
