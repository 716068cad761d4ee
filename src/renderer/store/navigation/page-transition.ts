import type { AppState, GetAppState, SetAppState } from '../app-state';
import { vornStore } from '../session/running-session';

/** Applies a change that makes a tab show another page. Closes the present thread, and any view above the tabs. */
export function turnTo(set: SetAppState, get: GetAppState, change: Partial<AppState>) {
  const left = get().currentTabPage();
  if (left.type === 'thread') vornStore().getState().closeThread(left.id);
  // All in one step, so that the page beneath a view doesn't show for a moment.
  set({ appView: null, launchHomePending: false, currentThreadId: null, ...change });
  afterPageTransition(set, get);
}

/** Closes the view above the tabs, if there is one, so that the selected tab is shown. */
export function leaveView(set: SetAppState, get: GetAppState) {
  const { appView, launchHomePending, requestChatComposerFocus } = get();
  if (appView || launchHomePending) set({ appView: null, launchHomePending: false });
  requestChatComposerFocus();
}

/** Shows the tabs of a project or workspace as the user left them. */
export function goToGroup(get: GetAppState, key: string) {
  const { workspaceScopedTabs, switchWorkspace, switchProject } = get();
  const { projects } = vornStore().getState();
  if (workspaceScopedTabs) switchWorkspace(key);
  else switchProject(projects.find(({ id }) => id === key) ?? null);
}

export function afterPageTransition(set: SetAppState, get: GetAppState) {
  adoptCurrentTab(set, get);
  get().requestChatComposerFocus();
}

/** Makes the thread of the selected tab the window's current one. */
export function adoptCurrentTab(set: SetAppState, get: GetAppState) {
  const page = get().currentTabPage();
  const threadId = page.type === 'thread' ? page.id : null;
  set({ currentThreadId: threadId });
  if (threadId === null) return;
  void vornStore().getState().openThread(threadId);
}
