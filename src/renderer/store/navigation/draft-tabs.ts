import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import type { TabPage } from './pages';
import { createTab, showsThread, type Tab, type TabGroup } from './tab';

/** Whether the tab is an untouched draft, which can be closed without losing anything. */
export function isPristineDraftTab({ inputDrafts, attachedFilesBySlot }: AppState, tab: Tab): boolean {
  const slot = makeComposerKey('newThread', tab.id);
  const isUntouched = tab.page.type === 'newThread' && tab.historyStack.length <= 1;
  return isUntouched && !inputDrafts[slot] && !attachedFilesBySlot[slot]?.length;
}

/** Adds a new tab and selects it. A thread replaces an untouched draft that is the only tab. */
export function withNewTab(state: AppState, tabs: readonly Tab[], page: TabPage): TabGroup {
  const tab = createTab(page);
  const [only, ...others] = tabs;
  const givesWay = page.type === 'thread' && only && others.length === 0 && isPristineDraftTab(state, only);
  return { tabs: givesWay ? [tab] : [...tabs, tab], selectedTabId: tab.id };
}

/** Selects the thread's tab, or adds one. */
export function atThread(state: AppState, tabs: readonly Tab[], threadId: string): TabGroup {
  const shown = tabs.find((tab) => showsThread(tab, threadId));
  return shown ? { tabs, selectedTabId: shown.id } : withNewTab(state, tabs, { type: 'thread', id: threadId });
}
