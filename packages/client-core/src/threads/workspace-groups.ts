import type { VThread } from '@vorn/gateway-api/thread';
import type { Workspace } from '@vorn/gateway-api/workspaces';

/** A thread without a workspace counts as a workspace of its own. */
export const workspaceKeyOf = ({ workspaceId, id }: VThread) => workspaceId ?? id;

/** The threads of a workspace as one entry of a thread list. */
interface WorkspaceGroup {
  workspaceId: string;
  threads: VThread[];
  /** The first of the threads. That is the latest one if the list was sorted by time. */
  primary: VThread;
  /** The thread that the workspace began with. */
  founding: VThread | undefined;
  /** Whether it has more than one thread, and is therefore shown as a workspace. */
  isMaterialized: boolean;
  title: string | null;
  lastInteractionAt: string;
  pinnedAt: string | null;
}

/** Returns the workspaces in the order of their first threads. */
export function groupThreadsIntoWorkspaces(
  rows: readonly VThread[],
  workspacesById: Pick<ReadonlyMap<string, Workspace>, 'get'>,
): WorkspaceGroup[] {
  const groups = new Map<string, [VThread, ...VThread[]]>();
  for (const row of rows) {
    const key = workspaceKeyOf(row);
    const members = groups.get(key);
    if (members) members.push(row);
    else groups.set(key, [row]);
  }
  return Array.from(groups, ([workspaceId, threads]) => {
    const [primary] = threads;
    const founding = threads.find(({ id }) => id === workspaceId);
    const workspace = workspacesById.get(workspaceId);
    return {
      workspaceId,
      threads,
      primary,
      founding,
      isMaterialized: threads.length > 1,
      title: workspace?.title ?? founding?.title ?? primary.title,
      lastInteractionAt: primary.lastInteractionAt,
      pinnedAt: workspace?.pinnedAt ?? null,
    };
  });
}
