import { workspaceKeyOf } from '@vorn/client-core/threads/workspace-groups';
import type { VThread } from '@vorn/gateway-api/thread';

type Threads = readonly VThread[];

interface LatestThreads {
  byWorkspace: ReadonlyMap<string, VThread>;
  /** Null for the threads without a project. */
  byProject: ReadonlyMap<string | null, VThread>;
}

const latestByList = new WeakMap<Threads, LatestThreads>();

/** Computed once for each list, since screens ask at every change of the window's state. */
function latestThreads(threads: Threads): LatestThreads {
  const known = latestByList.get(threads);
  if (known) return known;
  const byWorkspace = new Map<string, VThread>();
  const byProject = new Map<string | null, VThread>();
  for (const thread of threads) {
    if (thread.archived || thread.kind === 'subagent') continue;
    keepLatest(byWorkspace, workspaceKeyOf(thread), thread);
    keepLatest(byProject, thread.projectId, thread);
  }
  const latest = { byWorkspace, byProject };
  latestByList.set(threads, latest);
  return latest;
}

function keepLatest<Key>(latest: Map<Key, VThread>, key: Key, thread: VThread) {
  const known = latest.get(key);
  if (!known || thread.lastInteractionAt > known.lastInteractionAt) latest.set(key, thread);
}

export function mostRecentThreadOfWorkspace(threads: Threads, workspaceKey: string): string | null {
  return latestThreads(threads).byWorkspace.get(workspaceKey)?.id ?? null;
}

export function mostRecentWorkspaceOfProject(threads: Threads, projectId: string | null): string | null {
  const thread = latestThreads(threads).byProject.get(projectId);
  return thread ? workspaceKeyOf(thread) : null;
}
