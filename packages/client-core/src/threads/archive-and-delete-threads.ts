/*
 * Archives, restores and deletes threads by whole workspaces, and updates the store once the
 * service has answered. Each action first widens the given ids to all threads in their workspaces
 * and waits while one of those is still being created. Archiving and restoring share one path,
 * which hides the threads during the request and notes the expected flip in `archiveFlips`, so
 * that records arriving meanwhile can be told from older ones. Failures become an `opFailed` event
 * and a result with a count, and don't reject.
 */
import { holdForPendingCreates, isPendingCreate } from '@vorn/gateway-api/pending-creates';
import type { VThread } from '@vorn/gateway-api/thread';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { withoutThreads } from './thread-records';
import { NOTHING_DONE, type ThreadsPart } from './threads-runtime';
import type { BulkThreadResult, ThreadRemovals } from './threads-slice';
import { workspaceKeyOf } from './workspace-groups';

export const createThreadRemovals: ThreadsPart<ThreadRemovals> =
  ({ ports, events }, { archiveFlips, deletedIds }) =>
  (set, get) => {
    const pendingRestoreIds = new Set<string>();

    /** Lists the threads again. Those of `flippedIds` go over to the other list. */
    const settle = (threadIds: readonly string[], flippedIds: ReadonlySet<string>, archived: boolean) => {
      // A thread that already has the new state is left out, so an echo that came before the
      // answer isn't counted again.
      const isFlipped = (thread: VThread) => flippedIds.has(thread.id) && thread.archived !== archived;
      const { threads, archivedTotalCount } = get();
      const flipped = threads.filter(isFlipped).length;
      const leavingThreadIds = new Set(get().leavingThreadIds);
      for (const id of threadIds) leavingThreadIds.delete(id);
      // One update changes all three, so no list shows a thread under its old state in between.
      // When nothing flips, the same `threads` array is kept.
      set({
        leavingThreadIds,
        threads: flipped === 0 ? threads : threads.map((row) => (isFlipped(row) ? { ...row, archived } : row)),
        archivedTotalCount: Math.max(0, archivedTotalCount + (archived ? flipped : -flipped)),
      });
    };

    const fail = (op: string, message: string, error: unknown, failed: number): BulkThreadResult => {
      events.emit('opFailed', { op, message, error });
      return { ...NOTHING_DONE, failed };
    };

    const setArchived = async (threadIds: readonly string[], archived: boolean): Promise<BulkThreadResult> => {
      const { workspaceIds, memberIds } = resolveWorkspaceSweep(get().threads, threadIds);
      if (memberIds.some(isPendingCreate)) {
        await holdForPendingCreates(memberIds.join());
        // Starts over after the wait, because the threads in these workspaces may have changed by
        // then.
        return setArchived(threadIds, archived);
      }
      // Must come before the request, so that records arriving before the answer are already
      // compared with this flip.
      const flip = archiveFlips.record(memberIds, archived);
      set(({ leavingThreadIds }) => ({ leavingThreadIds: new Set([...leavingThreadIds, ...memberIds]) }));
      try {
        await (archived ? workspaces.batchArchive : workspaces.batchRestore)(ports.http, workspaceIds);
      } catch (error) {
        archiveFlips.clear(flip);
        // With no flipped ids this only shows the threads again, in the list they came from.
        settle(memberIds, new Set(), archived);
        const [op, verb] = archived ? ['bulkArchiveThreads', 'archive'] : ['bulkRestoreThreads', 'restore'];
        return fail(op, failureMessage(verb, threadIds.length), error, threadIds.length);
      }
      // A thread whose record has arrived meanwhile keeps what that says: another client may have changed it again.
      settle(memberIds, archiveFlips.accept(flip), archived);
      return { requested: threadIds, applied: memberIds, failed: 0 };
    };

    return {
      leavingThreadIds: new Set(),
      archiveThread: (threadId) => get().bulkArchiveThreads([threadId]),
      restoreThread: (threadId) => get().bulkRestoreThreads([threadId]),

      async bulkArchiveThreads(threadIds) {
        return threadIds.length === 0 ? NOTHING_DONE : setArchived(threadIds, true);
      },

      async bulkRestoreThreads(threadIds) {
        const idle = threadIds.filter((id) => !pendingRestoreIds.has(id));
        if (idle.length === 0) return NOTHING_DONE;
        // Marked before the first wait, so a second call made right away already skips these ids.
        // The `finally` frees them for another try, also after a failure.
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
        if (memberIds.some(isPendingCreate)) {
          await holdForPendingCreates(memberIds.join());
          return get().bulkDeleteThreads(threadIds);
        }
        try {
          await workspaces.batchDelete(ports.http, workspaceIds);
        } catch (error) {
          const message = failureMessage('delete', threadIds.length);
          return fail('bulkDeleteThreads', message, error, threadIds.length);
        }
        for (const id of memberIds) deletedIds.add(id);
        // Reads the state afresh after the request, so records that came in meanwhile aren't
        // overwritten. Until here the threads stay listed, unlike when archiving.
        set(withoutThreads(get(), memberIds));
        return { requested: threadIds, applied: memberIds, failed: 0 };
      },
    };
  };

/** The workspaces of the threads, and all threads in them. */
function resolveWorkspaceSweep(threads: readonly VThread[], threadIds: readonly string[]) {
  // If 1, 2 and 3 share a workspace, asking for 1 yields that workspace and all three members. Ids
  // that aren't in the store add nothing.
  const asked = new Set(threadIds);
  const workspaceIds = new Set(threads.filter(({ id }) => asked.has(id)).map(workspaceKeyOf));
  const members = threads.filter((thread) => workspaceIds.has(workspaceKeyOf(thread)));
  return { workspaceIds: [...workspaceIds], memberIds: members.map(({ id }) => id) };
}

function failureMessage(verb: string, count: number) {
  return count > 1 ? `Failed to ${verb} ${count} threads` : `Failed to ${verb} thread`;
}
