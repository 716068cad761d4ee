import { HOME } from './pages';
import { createTab, NEW_WORKSPACE, NO_PROJECT_GROUP } from './tab';

/** Where a window starts that remembers nothing. */
export function launchNavState(workspaceScoped: boolean) {
  const tab = createTab();
  return {
    tabs: [tab],
    selectedTabId: tab.id,
    appView: HOME,
    activeTabGroupKey: workspaceScoped ? NEW_WORKSPACE : NO_PROJECT_GROUP,
    selectedWorkspaceId: null,
    navJournal: [{ kind: 'view' as const, view: HOME }],
    navIndex: 0,
  };
}
