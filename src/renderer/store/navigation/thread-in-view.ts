import type { AppState } from '../app-state';
import { selectIsPanelShown } from './columns-slice';

/** Returns the thread that the user sees. A view or the expanded side panel may hide the selected tab's thread. */
export function threadInView(state: AppState) {
  const isCovered = state.sidePanelExpanded && selectIsPanelShown(state);
  return state.appView || isCovered ? null : state.currentThreadId;
}
