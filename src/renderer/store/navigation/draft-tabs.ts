import { makeComposerKey } from '@vorn/gateway-api/composer-key';
import type { AppState } from '../app-state';
import type { TabPage } from './pages';
import { createTab, type Tab, type TabGroup } from './tab';

/** Nothing would be lost with the tab. */
function isPristineDraftTab({ inputDrafts, attachedFilesBySlot }: AppState, tab: Tab): boolean {
  const slot = makeComposerKey('newThread', tab.id);
  const isUntouched = tab.page.type === 'newThread' && tab.historyStack.length <= 1;
  return isUntouched && !inputDrafts[slot] && !attachedFilesBySlot[slot]?.length;
}

/** The tabs with a new one, selected. An untouched draft gives way to a thread. */
export function withNewTab(state: AppState, tabs: readonly Tab[], page: TabPage): TabGroup {
  const tab = createTab(page);
  const [only, ...others] = tabs;
  const givesWay = page.type === 'thread' && only && others.length === 0 && isPristineDraftTab(state, only);
  return { tabs: givesWay ? [tab] : [...tabs, tab], selectedTabId: tab.id };
}

/** The tabs with that of the thread selected, be it a new one. */
export function atThread(state: AppState, tabs: readonly Tab[], threadId: string): TabGroup {
  const shown = tabs.find(({ page }) => page.type === 'thread' && page.id === threadId);
  return shown ? { tabs, selectedTabId: shown.id } : withNewTab(state, tabs, { type: 'thread', id: threadId });
}
