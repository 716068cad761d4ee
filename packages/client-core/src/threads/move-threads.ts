import type { VThread } from '@vorn/gateway-api/thread';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { type PendingEntry, settle } from '../store/overlay';
import { takeTurns } from '../store/take-turns';
import { movedWith } from './thread-records';
import { selectThreadRows, selectWorkspaceProjectId } from './thread-selectors';
import { NOTHING_DONE, type ThreadsPart } from './threads-runtime';
import type { ThreadMoves } from './threads-slice';
import { workspaceKeyOf } from './workspace-groups';

/** Applies to all threads of the workspace; `key` is the workspace's. */
export type PendingWorkspaceMove = PendingEntry<{ projectId: string | null }>;

export const createThreadMoves: ThreadsPart<ThreadMoves> =
  ({ ports, events, uuid, clock }) =>
  (set, get) => {
    const inTurn = takeTurns(clock);

    /** Stores the thread as the service returns it: another client may have moved it again by then. */
    const changeProject = async (threadId: string, projectId: string | null) => {
      const thread = await threadsApi.patch(ports.http, threadId, { projectId });
      if (thread) get().upsertThread(thread);
    };

    return {
      pendingWorkspaceMoves: [],

      async moveWorkspaceToProject(workspaceId, projectId) {
        const isMember = (thread: VThread) => workspaceKeyOf(thread) === workspaceId;
        const members = () => selectThreadRows(get()).filter(isMember);
        const requested = members();
        const isThere = selectWorkspaceProjectId(get(), workspaceId) === projectId;
        if (isThere && requested.every((thread) => thread.projectId === projectId)) return NOTHING_DONE;

        const id = uuid();
        set(({ pendingWorkspaceMoves }) => ({
          pendingWorkspaceMoves: [
            ...pendingWorkspaceMoves.filter(({ key }) => key !== workspaceId),
            { id, key: workspaceId, patch: { projectId } },
          ],
        }));
        try {
          const workspace = await inTurn(() => workspaces.setProject(ports.http, workspaceId, projectId));
          get().upsertWorkspace(workspace);
          // The service has moved the threads, too.
          set(({ threads }) => ({
            threads: threads.map((thread) => (isMember(thread) ? movedWith(workspace, thread) : thread)),
          }));
        } catch (error) {
          events.emit('opFailed', { op: 'moveWorkspaceToProject', message: 'Failed to move thread', error });
          return { ...NOTHING_DONE, failed: 1 };
        } finally {
          set(({ pendingWorkspaceMoves }) => ({ pendingWorkspaceMoves: settle(pendingWorkspaceMoves, id) }));
        }
        return {
          requested: requested.map((thread) => thread.id),
          applied: members()
            .filter((thread) => thread.projectId === projectId)
            .map((thread) => thread.id),
          failed: 0,
        };
      },

      async changeThreadProject(threadId, projectId) {
        try {
          await changeProject(threadId, projectId);
          return { requested: [threadId], applied: [threadId], failed: 0 };
        } catch (error) {
          events.emit('opFailed', { op: 'changeThreadProject', message: 'Failed to move thread', error });
          return { ...NOTHING_DONE, failed: 1 };
        }
      },

      async bulkChangeThreadProject(threadIds, projectId) {
        const moved: string[] = [];
        const move = async (threadId: string) => {
          try {
            await changeProject(threadId, projectId);
            moved.push(threadId);
          } catch (error) {
            ports.onHttpError(`bulkChangeThreadProject[${threadId}]`, error);
          }
        };
        await Promise.all(threadIds.map(move));
        return { requested: moved, applied: moved, failed: threadIds.length - moved.length };
      },
    };
  };
