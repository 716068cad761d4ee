import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import { isWritingInPanel, isWritingInSidebar } from '../../keys/focused';
import type { GetAppState } from '../app-state';
import { fileStore } from '../files/file-store';
import { resolveFileTargetForDevice, selectGitTargetsForThread } from '../files/file-targets';
import { fileRef } from '../files/resource-ref';
import { storeView } from '../store-view';
import { openTabForTarget } from './side-panel-content';

/**
 * Opens a tab for something that the agent wants to show. It selects the tab only if that happens now, and not for
 * events from the history, nor while the user writes in the panel: their next words would go astray. For the same
 * reason the panel doesn't take the place of a sidebar in which they rename a thread.
 */
export function onToolArtifactSurfaced(
  getAppState: GetAppState,
  { threadId, target, live }: VornStoreEvents['toolArtifactSurfaced'],
) {
  const { content, label } = openTabForTarget(target);
  const { openSidePanelTab, setSidePanelOpen, setLeftSidebarCollapsed, currentThreadId } = getAppState();
  openSidePanelTab(threadId, content, label, { background: !live || isWritingInPanel() });
  if (!live || threadId !== currentThreadId) return;
  setSidePanelOpen(threadId, true);
  if (isWritingInSidebar()) setLeftSidebarCollapsed(false);
}

/**
 * Makes views of the file and its folder read again what a tool has written. Waits a moment, since a history may report
 * hundreds of old edits at once.
 */
export function onDeviceFsTouched({ threadId, deviceId, path }: VornStoreEvents['deviceFsTouched']) {
  const target = resolveFileTargetForDevice(storeView(), threadId, deviceId, path);
  fileStore().invalidateSoon(fileRef(target.deviceId, target.path));
}

/** Makes the views of repositories load again. */
export function onGitStateTouched(getAppState: GetAppState, threadId: string) {
  getAppState().bumpGitRefresh(selectGitTargetsForThread(storeView(), threadId).map(gitTargetKey));
}
