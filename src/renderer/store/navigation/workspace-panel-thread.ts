import type { StoreView } from '../store-view';
import { mostRecentThreadOfWorkspace } from './recent-threads';
import { selectedTab } from './tab';

/** The thread whose workspace the side panel serves. */
export function selectWorkspacePanelThreadId({ app, domain }: StoreView): string | null {
  const page = app.appView ? undefined : selectedTab(app)?.page;
  if (page?.type === 'thread') return page.id;
  if (!page || app.selectedWorkspaceId === null) return null;
  return mostRecentThreadOfWorkspace(domain.threads, app.selectedWorkspaceId);
}

/** Whether the side panel lies over the tabs and what they show. */
export const selectIsCoveredByPanel = (view: StoreView): boolean =>
  view.app.sidePanelOpen && view.app.sidePanelExpanded && selectWorkspacePanelThreadId(view) !== null;
