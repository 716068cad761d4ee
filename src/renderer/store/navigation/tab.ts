import type { VProject } from '@vorn/gateway-api/projects';
import type { TabPage } from './pages';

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

export const groupKeyFor = (project: VProject | null) => project?.id ?? NO_PROJECT_GROUP;

export function createTab(page: TabPage = { type: 'newThread' }): Tab {
  return { id: crypto.randomUUID(), page, historyStack: [page], historyIndex: 0 };
}
