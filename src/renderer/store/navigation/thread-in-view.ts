import type { AppState } from '../app-state';

/** The thread that the user sees. A view hides the one of the selected tab, and so does the expanded side panel. */
export function threadInView({ appView, currentThreadId, sidePanelOpen, sidePanelExpanded }: AppState) {
  return appView || (sidePanelOpen && sidePanelExpanded) ? null : currentThreadId;
}
