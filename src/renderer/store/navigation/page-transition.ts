import type { VornStore } from '@vorn/client-core/store/vorn-store';
import { isPendingCreate } from '@vorn/gateway-api/pending-creates';
import type { StoreApi } from 'zustand/vanilla';
import type { AppState, GetAppState, SetAppState } from '../app-state';
import { vornStore } from '../session/running-session';
import { selectedTab } from './tab';

/** Applies a change that makes a tab show another page. Closes any view above the tabs. */
export function turnTo(set: SetAppState, get: GetAppState, change: Partial<AppState>) {
  // All in one step, so that the page beneath a view doesn't show for a moment.
  set((state) => {
    const next = { ...state, appView: null, launchHomePending: false, ...change };
    return { ...next, currentThreadId: threadOfTab(next) };
  });
  get().requestChatComposerFocus();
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
  adoptCurrentTab(set);
  get().requestChatComposerFocus();
}

/** Makes the thread of the selected tab the window's current one. */
export const adoptCurrentTab = (set: SetAppState) => set((state) => ({ currentThreadId: threadOfTab(state) }));

function threadOfTab(state: AppState): string | null {
  const page = selectedTab(state)?.page;
  return page?.type === 'thread' ? page.id : null;
}

/**
 * Keeps the thread of the selected tab open in the session. Whoever opens another one, as by sending a message to it,
 * closes it again. Returns a function that stops this.
 */
export function followSelectedTab({ getState: domain }: VornStore, { subscribe }: StoreApi<AppState>): () => void {
  return subscribe(({ currentThreadId: now }, { currentThreadId: before }) => {
    if (now === before) return;
    if (before !== null) domain().closeThread(before);
    if (now !== null && !isPendingCreate(now)) void domain().openThread(now); // a new one is opened once it is created
  });
}
