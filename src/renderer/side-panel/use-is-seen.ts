import { useIsShown } from '../components/ui/kept-layers';
import { useStore } from '../store/app-store';

/** Returns whether the user can see the calling view: its tab is the active one, and the panel is open. */
export function useIsSeen(): boolean {
  const isOpen = useStore((state) => state.sidePanelOpen);
  return useIsShown() && isOpen;
}
