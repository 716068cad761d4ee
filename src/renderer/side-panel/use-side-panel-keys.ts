import { useWindowKeys } from '../keys/use-window-keys';
import { useStore } from '../store/app-store';

/** The shortcuts that the panel's buttons show. */
export function useSidePanelKeys(threadId: string) {
  useWindowKeys('agent', ({ code, ctrlKey, metaKey, altKey, shiftKey }) => {
    if (code !== 'KeyB' || !(ctrlKey || metaKey) || !altKey) return false;
    const { sidePanelExpanded, setSidePanelExpanded, toggleSidePanelOpen } = useStore.getState();
    if (shiftKey) setSidePanelExpanded(threadId, !sidePanelExpanded);
    else toggleSidePanelOpen(threadId);
    return true;
  });
}
