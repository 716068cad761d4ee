import { type GitTarget, gitTargetKey } from '@vorn/client-core/devices/git-slice';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { isAbsolutePath, joinPath, SEPARATORS, splitPathSegments } from '@vorn/gateway-api/paths';
import type { VProject } from '@vorn/gateway-api/projects';
import { trimTrailing } from '@vorn/gateway-api/trim';
import type { StoreView } from '../store-view';

/** A path and the device that it belongs to. */
export interface FileTarget {
  /** Null for this machine; never this machine's own id. */
  deviceId: string | null;
  path: string;
}

/** The folder in which the thread works on the device. */
export function threadWorkdirOn(view: StoreView, threadId: string, deviceId: string | null): string | null {
  const thread = findThreadById(view.domain, threadId);
  if (!thread || !deviceId) return null;
  const participant = thread.participants.find((one) => one.deviceId === deviceId);
  const inProject = projectOfThread(view, threadId)?.devices.find((device) => device.deviceId === deviceId);
  return participant?.workdir || inProject?.workdir || null;
}

/** The folder in which the thread works on this machine. */
export function selectLocalWorkdirForThread(view: StoreView, threadId: string): string | null {
  const workdir = threadWorkdirOn(view, threadId, view.domain.currentDeviceId);
  if (workdir) return workdir;
  return findThreadById(view.domain, threadId)?.projectId ? null : view.app.defaultWorkdir;
}

/** Returns the path on this machine. It stays relative when nothing says where the thread works. */
export function resolveLocalFilePath(view: StoreView, threadId: string, path: string): string {
  return resolveIn(selectLocalWorkdirForThread(view, threadId), path);
}

/** Returns the file for a path that the thread's text mentions. */
export function resolveFileOpenTarget(view: StoreView, threadId: string, path: string): FileTarget {
  const project = projectOfThread(view, threadId);
  const isHere = !project || threadWorkdirOn(view, threadId, view.domain.currentDeviceId) !== null;
  return resolveFileTargetForDevice(view, threadId, isHere ? null : remoteDeviceOf(view, project), path.trim());
}

/** Returns the file for a path that a tool uses on the device. */
export function resolveFileTargetForDevice(
  view: StoreView,
  threadId: string,
  deviceId: string | null,
  path: string,
): FileTarget {
  if (deviceId === null || deviceId === view.domain.currentDeviceId) {
    return { deviceId: null, path: resolveLocalFilePath(view, threadId, path) };
  }
  return { deviceId, path: resolveIn(threadWorkdirOn(view, threadId, deviceId), path) };
}

/** Returns the folder in which browsing the device begins. */
export function deviceHomeTarget(view: StoreView, threadId: string, deviceId: string): FileTarget {
  const isHere = deviceId === view.domain.currentDeviceId;
  const device = view.domain.devices.find((one) => one.deviceId === deviceId);
  const path =
    threadWorkdirOn(view, threadId, deviceId) ??
    device?.defaultWorkdir ??
    (isHere ? view.app.defaultWorkdir : null) ??
    '~';
  return { deviceId: isHere ? null : deviceId, path };
}

/** Returns the folders in which the thread may change repositories, this machine's first. Makes a new list each time. */
export function selectGitTargetsForThread(view: StoreView, threadId: string): GitTarget[] {
  const { currentDeviceId } = view.domain;
  const targets = new Map<string, GitTarget>();
  const add = (deviceId: string, workdir: string | null) => {
    if (!workdir) return;
    const target = { deviceId, workdir };
    const key = gitTargetKey(target);
    if (!targets.has(key)) targets.set(key, target);
  };

  if (currentDeviceId !== null) add(currentDeviceId, selectLocalWorkdirForThread(view, threadId));
  for (const { deviceId } of findThreadById(view.domain, threadId)?.participants ?? []) {
    add(deviceId, threadWorkdirOn(view, threadId, deviceId));
  }
  if (targets.size === 0) {
    const project = projectOfThread(view, threadId);
    const deviceId = project && remoteDeviceOf(view, project);
    if (deviceId) add(deviceId, threadWorkdirOn(view, threadId, deviceId));
  }
  return [...targets.values()];
}

/** Returns the folder above. Null for "/", "~", a drive, and a name without a folder. */
export function parentPath(path: string): string | null {
  const parent = splitPathSegments(path).at(-2);
  if (parent) return parent.path;
  return /^\/+[^/]/.test(path) ? '/' : null;
}

/** Returns the path that a typed text stands for. Null for a mere name, which is a search. */
export function typedPathTarget(root: string, input: string): { path: string; kind: 'file' | 'directory' } | null {
  const typed = input.trim();
  if (!/[/\\]/.test(typed) && typed !== '~') return null;
  const path = isAbsolutePath(typed) ? typed : joinPath(root, typed);
  return { path: trimTrailing(path, SEPARATORS) || '/', kind: /[/\\]$|^~$/.test(typed) ? 'directory' : 'file' };
}

function resolveIn(workdir: string | null, path: string): string {
  return workdir && !isAbsolutePath(path) ? joinPath(workdir, path) : path;
}

function projectOfThread({ domain }: StoreView, threadId: string): VProject | undefined {
  const projectId = findThreadById(domain, threadId)?.projectId;
  return domain.projects.find(({ id }) => id === projectId);
}

/** The service's own machine comes first: it is always there. */
function remoteDeviceOf({ domain }: StoreView, { devices }: VProject): string | null {
  const workers = new Set(domain.devices.filter(({ isWorker }) => isWorker).map(({ deviceId }) => deviceId));
  return (devices.find(({ deviceId }) => workers.has(deviceId)) ?? devices[0])?.deviceId ?? null;
}
