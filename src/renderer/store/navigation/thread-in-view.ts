import type { AppState } from '../app-state';

/** The thread that the user sees. A view hides the one of the selected tab. */
export function threadInView({ appView, currentThreadId }: AppState) {
  return appView ? null : currentThreadId;
}
