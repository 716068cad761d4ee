import { gitTargetKey } from '@vorn/client-core/devices/git-slice';
import type { VornStoreEvents } from '@vorn/client-core/store/store-events';
import { isWritingInPanel } from '../../keys/focused';
import type { GetAppState } from '../app-state';
import { fileStore } from '../files/file-store';
import { resolveFileTargetForDevice, selectGitTargetsForThread } from '../files/file-targets';
import { fileRef } from '../files/resource-ref';
import { storeView } from '../store-view';
import { openTabForTarget } from './side-panel-content';

/**
 * Selects the new tab when the agent has opened it just now, and not when the event comes from the history, nor while the
 * user writes in another one: what they type next would end up elsewhere.
 */
export function onToolArtifactSurfaced(
  getAppState: GetAppState,
  { threadId, target, live }: VornStoreEvents['toolArtifactSurfaced'],
) {
  const { content, label } = openTabForTarget(target);
  const { openSidePanelTab, setSidePanelOpen, currentThreadId } = getAppState();
  openSidePanelTab(threadId, content, label, { background: !live || isWritingInPanel() });
  if (live && threadId === currentThreadId) setSidePanelOpen(threadId, true);
}

/** Lets views of the file, and of its folder, show what a tool has written. A history tells of hundreds of old edits. */
export function onDeviceFsTouched({ threadId, deviceId, path }: VornStoreEvents['deviceFsTouched']) {
  const target = resolveFileTargetForDevice(storeView(), threadId, deviceId, path);
  fileStore().invalidateSoon(fileRef(target.deviceId, target.path));
}

/** Lets the views of the thread's repositories load again. */
export function onGitStateTouched(getAppState: GetAppState, threadId: string) {
  const keys = selectGitTargetsForThread(storeView(), threadId).map(gitTargetKey);
  if (keys.length > 0) getAppState().bumpGitRefresh(keys);
}
