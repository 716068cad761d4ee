import type { VProject } from '@vorn/gateway-api/projects';
import type { AppState } from '../app-state';
import { pagesEqual, type TabPage } from './pages';

export interface Tab {
  id: string;
  page: TabPage;
  /** Never empty: what the tab has shown, the oldest first. */
  historyStack: readonly TabPage[];
  /** Where `page` stands there. */
  historyIndex: number;
}

/** The tabs of a project, or of a workspace, while those of another are on the tab bar. Never empty. */
export interface TabGroup {
  tabs: readonly Tab[];
  selectedTabId: string;
}

/** The group of the threads without a project. */
export const NO_PROJECT_GROUP = '__no_project__';
/** The group of the drafts that belong to no workspace yet. */
export const NEW_WORKSPACE = '__new_workspace__';

export const groupKeyFor = (project: Pick<VProject, 'id'> | null) => project?.id ?? NO_PROJECT_GROUP;

/** The project whose tabs show; with tabs that belong to workspaces, the one that was chosen last. */
export function projectOfTabs(state: AppState, projects: readonly VProject[]): VProject | null {
  const projectId = state.workspaceScopedTabs ? state.lastProjectId : state.activeTabGroupKey;
  return projects.find(({ id }) => id === projectId) ?? null;
}

export function createTab(page: TabPage = { type: 'newThread' }): Tab {
  return { id: crypto.randomUUID(), page, historyStack: [page], historyIndex: 0 };
}

export function selectedTab({ tabs, selectedTabId }: { tabs: readonly Tab[]; selectedTabId: string | null }) {
  return tabs.find(({ id }) => id === selectedTabId);
}

/** The tab after it has opened the page, which clears its forward history. */
export function tabGoneTo(tab: Tab, page: TabPage): Tab {
  const past = tab.historyStack.slice(0, tab.historyIndex + 1);
  const last = past.at(-1);
  if (last && pagesEqual(last, page)) return { ...tab, page };
  return { ...tab, page, historyStack: [...past, page], historyIndex: past.length };
}

/** The tab at that page of its history. */
export function tabBackAt(tab: Tab, page: TabPage): Tab {
  const historyIndex = tab.historyStack.findLastIndex((known) => pagesEqual(known, page));
  return historyIndex < 0 || pagesEqual(tab.page, page) ? tab : { ...tab, page, historyIndex };
}

/**
 * The tab without the pages that are gone, or nothing when it shows one of them. A history that does not lead to the shown
 * page begins anew with it.
 */
export function pruneTab(tab: Tab, isAlive: (page: TabPage) => boolean): Tab | undefined {
  const { page, historyStack, historyIndex } = tab;
  if (!isAlive(page)) return undefined;
  const current = historyStack[historyIndex];
  if (!current || !pagesEqual(current, page)) return { ...tab, historyStack: [page], historyIndex: 0 };
  if (historyStack.every(isAlive)) return tab;
  const past = historyStack.slice(0, historyIndex).filter(isAlive);
  const next = historyStack.slice(historyIndex).filter(isAlive);
  return { ...tab, historyStack: [...past, ...next], historyIndex: past.length };
}

/** The very same list when nothing is gone. */
export function pruneTabs(tabs: readonly Tab[], isAlive: (page: TabPage) => boolean): readonly Tab[] {
  const kept = tabs.flatMap((tab) => pruneTab(tab, isAlive) ?? []);
  return kept.length === tabs.length && kept.every((tab, index) => tab === tabs[index]) ? tabs : kept;
}
