import type { VThread } from '@vorn/gateway-api/thread';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { LOCAL_FLIP_TTL_MS } from './local-archive-flips';
import { workspaceKeyOf } from './thread-overlays';
import { withoutThreads } from './thread-updates';
import type { ThreadsPart } from './threads-runtime';
import type { BulkThreadActions, BulkThreadResult } from './threads-slice';

export const NOTHING_DONE: BulkThreadResult = { requested: [], applied: [], failed: 0 };

export const createBulkThreadActions: ThreadsPart<BulkThreadActions> =
  ({ ports, events, clock }, runtime) =>
  (set, get) => {
    const { archiveFlips, archiveReading, deletedIds, pendingRestoreIds } = runtime;

    /** Shows the change where the service's own records have not spoken since it was asked for. */
    const commitArchivedFlip = (threadIds: readonly string[], archived: boolean, request: number) => {
      const isOpen = (threadId: string) => archiveFlips.isOpen(threadId, request);
      const open = new Set(threadIds.filter(isOpen));
      if (open.size === 0) return;
      const isFlipped = (thread: VThread) => open.has(thread.id) && thread.archived !== archived;
      const { threads, archivedTotalCount } = get();
      const flipped = threads.filter(isFlipped).length;
      set({
        threads: threads.map((thread) => (isFlipped(thread) ? { ...thread, archived } : thread)),
        archivedTotalCount: archiveReading.recount(archivedTotalCount, archived ? flipped : -flipped),
      });
      // The records that confirm it are on their way, or else were lost, with whatever has happened since.
      clock.after(LOCAL_FLIP_TTL_MS + 1, () => {
        if (threadIds.some(isOpen)) void get().fetchThreads();
      });
    };

    const fail = (op: string, message: string, error: unknown, failed: number): BulkThreadResult => {
      events.emit('opFailed', { op, message, error });
      return { ...NOTHING_DONE, failed };
    };

    const setArchived = async (threadIds: readonly string[], archived: boolean): Promise<BulkThreadResult> => {
      const { workspaceIds, memberIds } = resolveWorkspaceSweep(get().threads, threadIds);
      const request = archiveFlips.record(memberIds, archived);
      try {
        await (archived ? workspaces.batchArchive : workspaces.batchRestore)(ports.http, workspaceIds);
      } catch (error) {
        archiveFlips.clear(memberIds, request);
        const [op, verb] = archived ? ['bulkArchiveThreads', 'archive'] : ['bulkRestoreThreads', 'restore'];
        return fail(op, failureMessage(verb, threadIds.length), error, threadIds.length);
      }
      commitArchivedFlip(memberIds, archived, request);
      return { requested: threadIds, applied: memberIds, failed: 0 };
    };

    /** The record that answers it is taken in, since another client may have moved the thread again by then. */
    const changeProject = async (threadId: string, projectId: string | null) => {
      const thread = await threadsApi.patch(ports.http, threadId, { projectId });
      if (thread) get().upsertThread(thread);
    };

    return {
      archiveThread: (threadId) => get().bulkArchiveThreads([threadId]),
      restoreThread: (threadId) => get().bulkRestoreThreads([threadId]),

      async bulkArchiveThreads(threadIds) {
        return threadIds.length === 0 ? NOTHING_DONE : setArchived(threadIds, true);
      },

      async bulkRestoreThreads(threadIds) {
        const idle = threadIds.filter((id) => !pendingRestoreIds.has(id));
        if (idle.length === 0) return NOTHING_DONE;
        for (const id of idle) pendingRestoreIds.add(id);
        try {
          return await setArchived(idle, false);
        } finally {
          for (const id of idle) pendingRestoreIds.delete(id);
        }
      },

      async bulkDeleteThreads(threadIds) {
        if (threadIds.length === 0) return NOTHING_DONE;
        const { workspaceIds, memberIds } = resolveWorkspaceSweep(get().threads, threadIds);
        try {
          await workspaces.batchDelete(ports.http, workspaceIds);
        } catch (error) {
          const message = failureMessage('delete', threadIds.length);
          return fail('bulkDeleteThreads', message, error, threadIds.length);
        }
        for (const id of memberIds) deletedIds.add(id);
        set(withoutThreads(get(), runtime, memberIds));
        return { requested: threadIds, applied: memberIds, failed: 0 };
      },

      async changeThreadProject(threadId, projectId) {
        try {
          await changeProject(threadId, projectId);
          return { requested: [threadId], applied: [threadId], failed: 0 };
        } catch (error) {
          return fail('changeThreadProject', 'Failed to move thread', error, 1);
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

/** The workspaces of the threads, and all threads in them. */
function resolveWorkspaceSweep(threads: readonly VThread[], threadIds: readonly string[]) {
  const asked = new Set(threadIds);
  const workspaceIds = new Set(threads.filter(({ id }) => asked.has(id)).map(workspaceKeyOf));
  const members = threads.filter((thread) => workspaceIds.has(workspaceKeyOf(thread)));
  return { workspaceIds: [...workspaceIds], memberIds: members.map(({ id }) => id) };
}

function failureMessage(verb: string, count: number) {
  return count > 1 ? `Failed to ${verb} ${count} threads` : `Failed to ${verb} thread`;
}
