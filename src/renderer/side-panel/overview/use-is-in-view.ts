import { useIsShown } from '../../components/ui/kept-layers';
import { useStore } from '../../store/app-store';

/** Whether somebody can see the overview: no tab shows instead of it, and the panel is open. */
export function useIsInView(): boolean {
  const isOpen = useStore((state) => state.sidePanelOpen);
  const isShown = useIsShown();
  return isOpen && isShown;
}
