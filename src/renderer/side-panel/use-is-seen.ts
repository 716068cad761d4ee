import { useIsShown } from '../components/ui/kept-layers';
import { useIsPanelShown } from '../store/navigation/columns-slice';

/** Returns whether the user can see the calling view: its tab is the active one, and the panel is open. */
export function useIsSeen(): boolean {
  const isOpen = useIsPanelShown();
  return useIsShown() && isOpen;
}
