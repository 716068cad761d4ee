import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { findThreadById, selectWorkspaceMemberThreads } from '@vorn/client-core/threads/thread-selectors';
import { homeTilde } from '@vorn/gateway-api/paths';
import { deviceHomeTarget } from '../store/files/file-targets';
import type { StoreView } from '../store/store-view';

/** Returns the folders in which a thread works on its devices. Like `specificTargets`, it always makes a new list. */
export function threadDeviceTargets(view: StoreView, threadId: string): GitTarget[] {
  const participants = findThreadById(view.domain, threadId)?.participants ?? [];
  return participants
    .filter(({ roles }) => roles.includes('tools'))
    .map(({ deviceId }) => ({ deviceId, workdir: deviceHomeTarget(view, threadId, deviceId).path }));
}

/** Returns the folders that were chosen for the workspace. Default folders of a project or device are left out. */
export function specificTargets({ domain }: StoreView, threadId: string, workspaceId: string): GitTarget[] {
  const targets = new Map<string, GitTarget>();
  const add = (deviceId: string, workdir: string) => {
    const key = gitTargetKey({ deviceId, workdir: homeTilde(workdir) });
    if (workdir && !targets.has(key)) targets.set(key, { deviceId, workdir });
  };
  const { deviceWorkdirs = {} } = domain.workspacesById.get(workspaceId) ?? {};
  for (const [deviceId, workdir] of Object.entries(deviceWorkdirs)) add(deviceId, workdir);
  for (const { projectId, participants } of selectWorkspaceMemberThreads(domain, threadId)) {
    const project = domain.projects.find(({ id }) => id === projectId);
    for (const { deviceId, workdir } of participants) {
      if (!workdir) continue;
      const inherited = [
        project?.devices.find((device) => device.deviceId === deviceId)?.workdir,
        domain.devices.find((device) => device.deviceId === deviceId)?.defaultWorkdir,
      ];
      if (!inherited.some((other) => other && homeTilde(other) === homeTilde(workdir))) add(deviceId, workdir);
    }
  }
  return [...targets.values()];
}
