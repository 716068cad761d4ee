import { isThreadStatusActive, type VThread } from '@vorn/gateway-api/thread';
import type { Workspace } from '@vorn/gateway-api/workspaces';
import type { VornState } from '../store/vorn-state';
import { findInList } from './thread-list';
import {
  applyThreadSendPatch,
  type PendingThreadSend,
  type PendingWorkspaceMove,
  workspaceKeyOf,
} from './thread-overlays';
import type { ThreadsRuntime } from './threads-runtime';

// A pending change is settled, and stops showing, once the service's own records have its effect.

/** The pending changes that are left now that `threads` has the service's records of those in `arrived`. */
export function settleThreadChanges(
  state: VornState,
  { dispatchedRenameIds }: ThreadsRuntime,
  threads: readonly VThread[],
  arrived: { has(threadId: string): boolean },
): Pick<VornState, 'pendingThreadRenames' | 'pendingThreadSends' | 'pendingWorkspaceMoves'> {
  const find = (threadId: string) => (arrived.has(threadId) ? findInList(threads, threadId) : undefined);
  const isAtWork = (threadId: string) => {
    const thread = find(threadId);
    return thread !== undefined && isThreadStatusActive(thread.status);
  };
  return {
    // One that shows the title before it was asked for is older than a rename that is still on its way.
    pendingThreadRenames: state.renameOverlay.settleWhere(
      state.pendingThreadRenames,
      ({ id, key, patch }) => dispatchedRenameIds.has(id) && find(key)?.title === patch.title,
    ),
    pendingThreadSends: state.sendOverlay.settleWhere(endBusySends(state.pendingThreadSends, isAtWork), (send) =>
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

/** Where the service has told of the agent's work since the message was sent, its word counts from then on. */
export function endBusySends(
  sends: readonly PendingThreadSend[],
  isTold: (threadId: string) => boolean,
): readonly PendingThreadSend[] {
  const isOver = ({ key, patch }: PendingThreadSend) => patch.busy && isTold(key);
  if (!sends.some(isOver)) return sends;
  return sends.map((send) => (isOver(send) ? { ...send, patch: { ...send.patch, busy: false } } : send));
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
