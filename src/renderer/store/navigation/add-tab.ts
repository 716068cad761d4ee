import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import { createTab, showsThread, type Tab, type TabGroup } from './tab';

/** Whether the tab is an untouched draft, which can be closed without losing anything. */
export function isPristineDraftTab({ inputDrafts, attachedFilesBySlot }: AppState, tab: Tab): boolean {
  const slot = makeComposerKey('newThread', tab.id);
  const isUntouched = tab.page.type === 'newThread' && tab.historyStack.length <= 1;
  return isUntouched && !inputDrafts[slot] && !attachedFilesBySlot[slot]?.length;
}

/** Adds a tab and selects it. It replaces an untouched draft that is the only tab, unless it is one itself. */
export function withTab(state: AppState, tabs: readonly Tab[], tab: Tab): TabGroup {
  const [only, ...others] = tabs;
  const isPristine = (one: Tab) => isPristineDraftTab(state, one);
  const givesWay = only && others.length === 0 && isPristine(only) && !isPristine(tab);
  return { tabs: givesWay ? [tab] : [...tabs, tab], selectedTabId: tab.id };
}

/** Selects the thread's tab, or adds one. */
export function atThread(state: AppState, tabs: readonly Tab[], threadId: string): TabGroup {
  const shown = tabs.find((tab) => showsThread(tab, threadId));
  return shown ? { tabs, selectedTabId: shown.id } : withTab(state, tabs, createTab({ type: 'thread', id: threadId }));
}
