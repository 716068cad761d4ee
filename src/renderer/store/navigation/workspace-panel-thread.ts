/*
 * Picks the thread for the side panel from the selected tab, or from the selected workspace when
 * that tab shows a draft.
 */
import type { StoreView } from '../store-view';
import { mostRecentThreadOfWorkspace } from './recent-threads';
import { selectedTab } from './tab';

/** Returns the thread whose workspace the side panel shows. */
export function selectWorkspacePanelThreadId({ app, domain }: StoreView): string | null {
  const page = app.appView ? undefined : selectedTab(app)?.page;
  if (page?.type === 'thread') return page.id;
  // A covering view leaves `page` undefined, so the panel gets no thread even while a workspace is
  // selected.
  if (!page || app.selectedWorkspaceId === null) return null;
  return mostRecentThreadOfWorkspace(domain.threads, app.selectedWorkspaceId);
}
