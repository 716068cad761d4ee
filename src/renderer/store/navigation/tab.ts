import { areSame } from '@vorn/client-core/store/are-same';
import type { VProject } from '@vorn/gateway-api/projects';
import type { AppState } from '../app-state';
import { draftIn, pagesEqual, type TabPage } from './pages';

export interface Tab {
  id: string;
  page: TabPage;
  /** The pages that the tab has shown, the oldest first. Never empty. */
  historyStack: readonly TabPage[];
  /** The index of `page` in `historyStack`. */
  historyIndex: number;
}

/** The tabs of a project, or of a workspace. Never empty. */
export interface TabGroup {
  tabs: readonly Tab[];
  selectedTabId: string;
}

/** The group of the threads without a project. */
export const NO_PROJECT_GROUP = '__no_project__';
/** The group of the drafts that belong to no workspace yet. */
export const NEW_WORKSPACE = '__new_workspace__';

export const groupKeyFor = (project: Pick<VProject, 'id'> | null) => project?.id ?? NO_PROJECT_GROUP;

/** Returns the project whose tabs are on the tab bar. Where tabs belong to workspaces, that is the project chosen last. */
export function projectOfTabs(state: AppState, projects: readonly VProject[]): VProject | null {
  const projectId = state.workspaceScopedTabs ? state.lastProjectId : state.activeTabGroupKey;
  return projects.find(({ id }) => id === projectId) ?? null;
}

export function createTab(page = draftIn(null)): Tab {
  return { id: crypto.randomUUID(), page, historyStack: [page], historyIndex: 0 };
}

export function selectedTab({ tabs, selectedTabId }: { tabs: readonly Tab[]; selectedTabId: string | null }) {
  return tabs.find(({ id }) => id === selectedTabId);
}

export const showsThread = ({ page }: Tab, threadId: string) => page.type === 'thread' && page.id === threadId;

/** Returns the tab after it has opened the page, which clears its forward history. */
export function tabGoneTo(tab: Tab, page: TabPage): Tab {
  const past = tab.historyStack.slice(0, tab.historyIndex + 1);
  const last = past.at(-1);
  if (last && pagesEqual(last, page)) return { ...tab, page };
  return { ...tab, page, historyStack: [...past, page], historyIndex: past.length };
}

/** Returns the tab after it has gone to that page of its history. */
export function tabBackAt(tab: Tab, page: TabPage): Tab {
  const historyIndex = tab.historyStack.findLastIndex((known) => pagesEqual(known, page));
  return historyIndex < 0 || pagesEqual(tab.page, page) ? tab : { ...tab, page, historyIndex };
}

/**
 * Returns the tab without pages that are gone, or undefined when it shows one of them. If its history doesn't contain
 * the shown page at the right place, it begins anew with that page.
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

/** Removes the pages that are gone. Returns the same list when nothing is gone. */
export function pruneTabs(tabs: readonly Tab[], isAlive: (page: TabPage) => boolean): readonly Tab[] {
  const kept = tabs.flatMap((tab) => pruneTab(tab, isAlive) ?? []);
  return areSame(kept, tabs) ? tabs : kept;
}
