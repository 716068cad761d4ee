import type { VThread } from '@vorn/gateway-api/thread';
import type { Workspace } from '@vorn/gateway-api/workspaces';
import type { VornState } from '../store/vorn-store';
import { findInList } from './thread-list';
import {
  applyThreadSendPatch,
  type PendingThreadSend,
  type PendingWorkspaceMove,
  workspaceKeyOf,
} from './thread-overlays';

// A pending change is settled, and stops showing, once the service's own records have its effect.

/** The pending changes that are left now that `threads` has the service's records of those in `arrived`. */
export function settleThreadChanges(
  state: VornState,
  threads: readonly VThread[],
  arrived: { has(threadId: string): boolean },
): Pick<VornState, 'pendingThreadRenames' | 'pendingThreadSends' | 'pendingWorkspaceMoves'> {
  const find = (threadId: string) => (arrived.has(threadId) ? findInList(threads, threadId) : undefined);
  return {
    // A record that shows the title before it was asked for is an old one: others may follow.
    pendingThreadRenames: state.renameOverlay.settleWhere(
      state.pendingThreadRenames,
      ({ key, patch }) => patch.isSent === true && find(key)?.title === patch.title,
    ),
    pendingThreadSends: state.sendOverlay.settleWhere(state.pendingThreadSends, (send) =>
      isSendCarriedBy(find(send.key), send),
    ),
    pendingWorkspaceMoves: settleFinishedWorkspaceMoves(state, threads, state.workspacesById),
  };
}

/** Whether the thread shows all that the send does to it. The time of one that the service has accepted is its own. */
export function isSendCarriedBy(thread: VThread | undefined, { patch }: PendingThreadSend): boolean {
  const effect = patch.answered ? { ...patch, sentAt: '' } : patch;
  return thread !== undefined && applyThreadSendPatch(thread, effect) === thread;
}

/**
 * The moves that still have to show. One is over when the service has answered and then placed the workspace elsewhere,
 * or when all of its threads have followed it.
 */
export function settleFinishedWorkspaceMoves(
  { pendingWorkspaceMoves, workspaceMoveOverlay }: Pick<VornState, 'pendingWorkspaceMoves' | 'workspaceMoveOverlay'>,
  threads: readonly VThread[],
  workspacesById: Pick<ReadonlyMap<string, Workspace>, 'get'>,
): readonly PendingWorkspaceMove[] {
  return workspaceMoveOverlay.settleWhere(pendingWorkspaceMoves, ({ key, patch }) => {
    const workspace = workspacesById.get(key);
    if (!patch.answered || !workspace) return false;
    const hasFollowed = (thread: VThread) =>
      thread.projectId === workspace.projectId || thread.updatedAt > workspace.updatedAt;
    return (
      workspace.projectId !== patch.projectId ||
      threads.every((thread) => workspaceKeyOf(thread) !== key || hasFollowed(thread))
    );
  });
}
