import type { AppState, GetAppState, SetAppState } from '../app-state';
import { vornStore } from '../session/running-session';

/** Applies a change that shows another page. Closes the thread on the selected tab, and any view above the tabs. */
export function turnTo(set: SetAppState, get: GetAppState, change: Partial<AppState>) {
  const left = get().currentTabPage();
  if (left.type === 'thread') vornStore().getState().closeThread(left.id);
  // All in one step, so that the page beneath a view doesn't show for a moment.
  set({ appView: null, launchHomePending: false, currentThreadId: null, ...change });
  afterPageTransition(set, get);
}

/** Goes to the selected tab, or leaves the user there. */
export function leaveView(set: SetAppState, get: GetAppState) {
  const { appView, launchHomePending, requestChatComposerFocus } = get();
  if (appView || launchHomePending) set({ appView: null, launchHomePending: false });
  requestChatComposerFocus();
}

export function afterPageTransition(set: SetAppState, get: GetAppState) {
  adoptCurrentTab(set, get);
  get().requestChatComposerFocus();
}

/** The thread of the selected tab becomes the window's current one. */
export function adoptCurrentTab(set: SetAppState, get: GetAppState) {
  const page = get().currentTabPage();
  const threadId = page.type === 'thread' ? page.id : null;
  set({ currentThreadId: threadId });
  if (threadId === null) return;
  void vornStore().getState().openThread(threadId);
}
