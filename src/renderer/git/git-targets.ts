import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { selectWorkspaceMemberThreads, workspaceKeyForThread } from '@vorn/client-core/threads/thread-selectors';
import { deviceHomeTarget, selectGitTargetsForThread } from '../store/files/file-targets';
import { useStableSelector } from '../store/stable-selector';
import { type StoreView, useStoreView } from '../store/store-view';

/**
 * Returns the folders in which the thread may change repositories. The list stays the same object until one comes or
 * goes.
 */
export const useGitTargetsForThread = (threadId: string) =>
  useStoreView(useStableSelector((view) => selectGitTargetsForThread(view, threadId)));

/** Like `useGitTargetsForThread`, for all threads of a workspace. */
export const useWorkspaceGitTargets = (threadOrWorkspaceId: string) =>
  useStoreView(useStableSelector((view) => selectWorkspaceGitTargets(view, threadOrWorkspaceId)));

/**
 * Returns a new list each time. The workspace's own folders come first. If there is no folder at all, this machine's is
 * the only one.
 */
export function selectWorkspaceGitTargets(view: StoreView, threadOrWorkspaceId: string): GitTarget[] {
  const { domain } = view;
  const workspace = domain.workspacesById.get(workspaceKeyForThread(domain, threadOrWorkspaceId));
  const chosen = Object.entries(workspace?.deviceWorkdirs ?? {})
    .map(([deviceId, workdir]) => ({ deviceId, workdir }))
    .filter(({ workdir }) => workdir);
  const isBound = ({ deviceId }: GitTarget) => deviceId === workspace?.currentDeviceId;
  const targets = [
    ...chosen.filter(isBound),
    ...chosen.filter((target) => !isBound(target)),
    ...selectWorkspaceMemberThreads(domain, threadOrWorkspaceId).flatMap(({ id }) =>
      selectGitTargetsForThread(view, id),
    ),
  ];
  const here = domain.currentDeviceId;
  if (targets.length === 0 && here !== null) {
    return [{ deviceId: here, workdir: deviceHomeTarget(view, threadOrWorkspaceId, here).path }];
  }
  return [...new Map(targets.map((target) => [gitTargetKey(target), target])).values()];
}
