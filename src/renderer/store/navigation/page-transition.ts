import type { AppState, GetAppState, SetAppState } from '../app-state';
import { vornStore } from '../session/running-session';

/** Shows what the change puts on the selected tab, and no longer the thread that was there or a view above the tabs. */
export function turnTo(set: SetAppState, get: GetAppState, change: Partial<AppState>) {
  const left = get().currentTabPage();
  if (left.type === 'thread') vornStore().getState().closeThread(left.id);
  // What was beneath a view does not come into view on the way.
  set({ appView: null, launchHomePending: false, currentThreadId: null, ...change });
  afterPageTransition(set, get);
}

export function leaveView(set: SetAppState, get: GetAppState) {
  const { appView, launchHomePending } = get();
  if (appView || launchHomePending) set({ appView: null, launchHomePending: false });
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
