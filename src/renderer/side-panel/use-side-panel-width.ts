import { useWindowWidth } from '../components/ui/use-window-width';
import { useStore } from '../store/app-store';
import { resolveSidePanelWidth } from '../store/side-panel/side-panel-width';

/** Returns the panel's width in pixels, as long as it isn't expanded. It changes with the window's width. */
export function useSidePanelWidth(): number {
  useWindowWidth();
  return useStore((state) => resolveSidePanelWidth(state.sidePanelWidthFraction, state.leftSidebarWidth));
}
