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

// A pending change is removed once the service's own records show its effect.

/** Returns the changes that are still pending after records have `arrived`, which `threads` already contains. */
export function settleThreadChanges(
  state: VornState,
  threads: readonly VThread[],
  arrived: { has(threadId: string): boolean },
): Pick<VornState, 'pendingThreadRenames' | 'pendingThreadSends' | 'pendingWorkspaceMoves'> {
  const find = (threadId: string) => (arrived.has(threadId) ? findInList(threads, threadId) : undefined);
  return {
    // Until the rename is sent, a record with this title is an old one, and others with another title may follow.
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

/**
 * Whether the thread's record shows every effect of the send. Once the service has accepted the message, the record's
 * own times count.
 */
export function isSendCarriedBy(thread: VThread | undefined, { patch }: PendingThreadSend): boolean {
  const effect = patch.answered ? { ...patch, sentAt: '' } : patch;
  return thread !== undefined && applyThreadSendPatch(thread, effect) === thread;
}

/**
 * Returns the moves that are still pending. A move ends once the service has accepted it and all threads of the
 * workspace have followed, or the workspace has been moved elsewhere.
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
