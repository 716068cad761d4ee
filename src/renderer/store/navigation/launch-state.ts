import type { VProject } from '@vorn/gateway-api/projects';
import { HOME } from './pages';
import { createTab, groupKeyFor, NEW_WORKSPACE } from './tab';

/** Where a window starts that remembers nothing but the project, if any. */
export function launchNavState(workspaceScoped: boolean, project: VProject | null = null) {
  const tab = createTab();
  return {
    tabs: [tab],
    selectedTabId: tab.id,
    appView: HOME,
    activeTabGroupKey: workspaceScoped ? NEW_WORKSPACE : groupKeyFor(project),
    selectedWorkspaceId: null,
    navJournal: [{ kind: 'view' as const, view: HOME }],
    navIndex: 0,
  };
}
