import type { VProject } from '@vorn/gateway-api/projects';
import { HOME } from './pages';
import { groupKeyFor, NEW_WORKSPACE } from './tab';
import { groupWith } from './tab-groups';

/** Returns the navigation of a window that remembers nothing, except perhaps the project. */
export function launchNavState(workspaceScoped: boolean, project: VProject | null = null) {
  return {
    ...groupWith(),
    tabGroupsByKey: {},
    appView: HOME,
    activeTabGroupKey: workspaceScoped ? NEW_WORKSPACE : groupKeyFor(project),
    selectedWorkspaceId: null,
    navJournal: [{ kind: 'view' as const, view: HOME }],
    navIndex: 0,
  };
}
