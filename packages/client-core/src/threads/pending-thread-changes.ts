import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { untilAnswered } from '../store/turns';
import { NOTHING_DONE } from './bulk-thread-actions';
import { isSendCarriedBy, settleFinishedWorkspaceMoves } from './settled-changes';
import { findInList } from './thread-list';
import {
  createThreadRenameOverlay,
  createThreadSendOverlay,
  createWorkspaceMoveOverlay,
  type PendingThreadSend,
  type ThreadSendPatch,
  workspaceKeyOf,
} from './thread-overlays';
import { selectThreadRows, selectWorkspaceProjectId } from './thread-selectors';
import type { ThreadsPart } from './threads-runtime';
import type { PendingThreadChanges } from './threads-slice';

export const createPendingThreadChanges: ThreadsPart<PendingThreadChanges> =
  ({ ports, events, uuid, clock }) =>
  (set, get) => {
    /** The latest rename of each thread, while it is queued or being sent. */
    const lastRenames = new Map<string, Promise<boolean>>();

    const settleRename = (id: string) =>
      set(({ renameOverlay, pendingThreadRenames }) => ({
        pendingThreadRenames: renameOverlay.settle(pendingThreadRenames, id),
      }));

    const sendRename = async (id: string, threadId: string, title: string) => {
      // A newer title has replaced this one while it was queued.
      if (!get().pendingThreadRenames.some((rename) => rename.id === id)) return true;
      set(({ pendingThreadRenames }) => ({
        pendingThreadRenames: pendingThreadRenames.map((rename) =>
          rename.id === id ? { ...rename, patch: { title, isSent: true } } : rename,
        ),
      }));
      try {
        const thread = await threadsApi.patch(ports.http, threadId, { title });
        // Stored even while a newer title is queued and shows: if that one fails, this is the thread's title.
        if (thread) get().upsertThread(thread);
        return true;
      } catch (error) {
        events.emit('opFailed', { op: 'renameThread', message: 'Failed to rename thread', error });
        return false;
      } finally {
        settleRename(id);
      }
    };

    return {
      pendingThreadRenames: [],
      renameOverlay: createThreadRenameOverlay(),
      pendingThreadSends: [],
      sendOverlay: createThreadSendOverlay(),
      pendingWorkspaceMoves: [],
      workspaceMoveOverlay: createWorkspaceMoveOverlay(),

      async renameThread(threadId, title) {
        const id = uuid();
        set(({ renameOverlay, pendingThreadRenames }) => ({
          pendingThreadRenames: renameOverlay.issue(
            renameOverlay.settleWhere(pendingThreadRenames, ({ key }) => key === threadId),
            { id, key: threadId, patch: { title } },
          ),
        }));
        // One after another, so that the service ends with the newest.
        const earlier = lastRenames.get(threadId);
        const send = () => sendRename(id, threadId, title);
        const run = earlier === undefined ? send() : untilAnswered(earlier, clock).then(send);
        lastRenames.set(threadId, run);
        const isTaken = await run;
        if (lastRenames.get(threadId) === run) lastRenames.delete(threadId);
        return isTaken;
      },

      issueThreadSend(threadId, patch) {
        const id = uuid();
        set(({ sendOverlay, pendingThreadSends }) => ({
          pendingThreadSends: sendOverlay.issue(
            pendingThreadSends.map((send) => (send.key === threadId ? withoutPins(send, patch.pins) : send)),
            { id, key: threadId, patch },
          ),
        }));
        return id;
      },

      ackThreadSend(sendId) {
        if (!get().pendingThreadSends.some(({ id }) => id === sendId)) return;
        set(({ threads, sendOverlay, pendingThreadSends }) => ({
          pendingThreadSends: sendOverlay.settleWhere(
            pendingThreadSends.map((send) =>
              send.id === sendId ? { ...send, patch: { ...send.patch, answered: true } } : send,
            ),
            (send) => send.id === sendId && isSendCarriedBy(findInList(threads, send.key), send),
          ),
        }));
      },

      settleThreadSend(sendId) {
        set(({ sendOverlay, pendingThreadSends }) => ({
          pendingThreadSends: sendOverlay.settle(pendingThreadSends, sendId),
        }));
      },

      async moveWorkspaceToProject(workspaceId, projectId) {
        const members = () => selectThreadRows(get()).filter((thread) => workspaceKeyOf(thread) === workspaceId);
        const requested = members();
        const isThere = selectWorkspaceProjectId(get(), workspaceId) === projectId;
        if (isThere && requested.every((thread) => thread.projectId === projectId)) return NOTHING_DONE;

        const id = uuid();
        set(({ workspaceMoveOverlay, pendingWorkspaceMoves }) => ({
          pendingWorkspaceMoves: workspaceMoveOverlay.issue(
            workspaceMoveOverlay.settleWhere(pendingWorkspaceMoves, ({ key }) => key === workspaceId),
            { id, key: workspaceId, patch: { projectId } },
          ),
        }));
        try {
          get().upsertWorkspace(await workspaces.setProject(ports.http, workspaceId, projectId));
          set((state) => {
            const pendingWorkspaceMoves = state.pendingWorkspaceMoves.map((move) =>
              move.id === id ? { ...move, patch: { projectId, answered: true } } : move,
            );
            return {
              pendingWorkspaceMoves: settleFinishedWorkspaceMoves(
                { ...state, pendingWorkspaceMoves },
                state.threads,
                state.workspacesById,
              ),
            };
          });
        } catch (error) {
          set(({ workspaceMoveOverlay, pendingWorkspaceMoves }) => ({
            pendingWorkspaceMoves: workspaceMoveOverlay.settle(pendingWorkspaceMoves, id),
          }));
          events.emit('opFailed', { op: 'moveWorkspaceToProject', message: 'Failed to move thread', error });
          return { ...NOTHING_DONE, failed: 1 };
        }
        return {
          requested: requested.map((thread) => thread.id),
          applied: members()
            .filter((thread) => thread.projectId === projectId)
            .map((thread) => thread.id),
          failed: 0,
        };
      },
    };
  };

/** Removes the choices that a newer send makes anew. */
function withoutPins(send: PendingThreadSend, newer: ThreadSendPatch['pins']): PendingThreadSend {
  const pins = Object.entries(send.patch.pins);
  const left = pins.filter(([field]) => !Object.hasOwn(newer, field));
  return left.length === pins.length ? send : { ...send, patch: { ...send.patch, pins: Object.fromEntries(left) } };
}
