import type { AppState } from '../app-state';

/** Returns the thread that the user sees. A view or the expanded side panel may hide the selected tab's thread. */
export function threadInView({ appView, currentThreadId, sidePanelOpen, sidePanelExpanded }: AppState) {
  return appView || (sidePanelOpen && sidePanelExpanded) ? null : currentThreadId;
}
