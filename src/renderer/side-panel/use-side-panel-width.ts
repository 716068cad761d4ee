import { useWindowWidth } from '../components/ui/use-window-width';
import { useStore } from '../store/app-store';
import { resolveSidePanelWidth } from '../store/side-panel/side-panel-width';

/** Pixels, while the panel is open and not expanded. They change with the window's. */
export function useSidePanelWidth(): number {
  useWindowWidth();
  return useStore((state) => resolveSidePanelWidth(state.sidePanelWidthFraction, state.leftSidebarWidth));
}
