import { createGate } from '@vorn/gateway-api/pending-creates';
import {
  isThreadStatusTerminal,
  type SuspendedReason,
  type ThreadStatus,
  type VThread,
} from '@vorn/gateway-api/thread';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { transitionSupersedes } from '../store/newest-row';
import type { Slice } from '../store/vorn-store';
import { createThreadRemovals } from './archive-and-delete-threads';
import { createArchivedThreads } from './archived-threads';
import { findInList, withThread } from './find-in-list';
import { createThreadMoves, type PendingWorkspaceMove } from './move-threads';
import { createPendingSends, type PendingThreadSend, type ThreadSendPatch } from './pending-sends';
import { createThreadRenames, type PendingThreadRename } from './rename-threads';
import { createThreadFetches } from './thread-fetches';
import { mergeThreadRecord, settleThreadChanges, withoutThreads } from './thread-records';
import { createThreadsRuntime, type ThreadsPart } from './threads-runtime';

/** The result of a change of several threads. */
export interface BulkThreadResult {
  /** The threads that were asked for. */
  requested: readonly string[];
  /** All threads that changed. Whole workspaces are archived, restored and deleted. */
  applied: readonly string[];
  failed: number;
}

/** The user's threads as the service has them, whatever order records and events arrive in. */
export interface ThreadRows {
  /** All loaded threads, even archived ones and subagents. Screens use the selectors, which add pending changes. */
  threads: readonly VThread[];

  /** Takes in the service's record of a thread, or the optimistic one of a new thread. */
  upsertThread(thread: VThread): void;
  /** Changes a thread's status, unless a later change has already arrived. */
  applyThreadTransition(
    threadId: string,
    status: ThreadStatus,
    suspendedReason: SuspendedReason | null,
    at: string,
  ): void;
  /** Stops the thread's agent. The status changes once it has stopped. Returns whether the gateway accepted that. */
  cancelThread(threadId: string): Promise<boolean>;
  /** Resolves at once, unless the thread's agent was just told to stop, and has yet to do so. */
  untilStopped(threadId: string): Promise<void>;
  /** Removes an optimistic thread that the service doesn't have. */
  discardThread(threadId: string): void;
  /** Whether the thread was archived or deleted. */
  isThreadGone(threadId: string): boolean;
}

export interface ThreadFetches {
  /** Whether the list has been fetched. */
  threadsSynced: boolean;
  /** Returns whether the list is up to date. */
  fetchThreads(): Promise<boolean>;
  /** Fetches a thread's record, and shows the prompt with which the thread waits. */
  fetchThread(threadId: string): Promise<void>;
  /** Fetches what is missing of the workspaces of archived threads: the archive is loaded in pages. */
  fetchWorkspaceMates(threadIds: readonly string[]): Promise<void>;
  /** The threads whose subagents have been fetched. */
  childThreadsSynced: ReadonlySet<string>;
  /** Fetches the threads that the thread's agent has started. Frequent calls are delayed or skipped. */
  fetchChildThreads(parentThreadId: string): Promise<void>;
}

/** New titles show before the service has confirmed them. */
export interface ThreadRenames {
  pendingThreadRenames: readonly PendingThreadRename[];
  /** Returns false if the service has not taken the title. */
  renameThread(threadId: string, title: string): Promise<boolean>;
}

/** What a message changes in its thread's row shows before the service has taken the message. */
export interface PendingSends {
  pendingThreadSends: readonly PendingThreadSend[];
  /** Returns an id for `ackThreadSend` when the service accepts the message, or `settleThreadSend` when it fails. */
  issueThreadSend(threadId: string, patch: ThreadSendPatch): string;
  ackThreadSend(sendId: string): void;
  settleThreadSend(sendId: string): void;
}

/** Null takes threads out of their project. Only the move of a workspace shows before the service has confirmed it. */
export interface ThreadMoves {
  pendingWorkspaceMoves: readonly PendingWorkspaceMove[];
  moveWorkspaceToProject(workspaceId: string, projectId: string | null): Promise<BulkThreadResult>;
  changeThreadProject(threadId: string, projectId: string | null): Promise<BulkThreadResult>;
  bulkChangeThreadProject(threadIds: readonly string[], projectId: string | null): Promise<BulkThreadResult>;
}

/** Archived threads are loaded page by page, on demand. */
export interface ArchivedThreads {
  /** The service's count, including the threads that are not loaded. */
  archivedTotalCount: number;
  /** Whether there are more to load. The counts don't tell, since they include subagents, which no page has. */
  archivedHasMore: boolean;
  archivedLoadingMore: boolean;
  /** Returns whether the first page could be read. */
  fetchArchivedThreads(): Promise<boolean>;
  /** Returns whether one more page has been read. */
  loadMoreArchivedThreads(): Promise<boolean>;
}

/** Whole workspaces are archived, restored and deleted. That shows once the service has answered. */
export interface ThreadRemovals {
  /** The threads that are being archived or restored. No list shows them, so that people can go on with the next one. */
  leavingThreadIds: ReadonlySet<string>;
  archiveThread(threadId: string): Promise<BulkThreadResult>;
  bulkArchiveThreads(threadIds: readonly string[]): Promise<BulkThreadResult>;
  restoreThread(threadId: string): Promise<BulkThreadResult>;
  bulkRestoreThreads(threadIds: readonly string[]): Promise<BulkThreadResult>;
  bulkDeleteThreads(threadIds: readonly string[]): Promise<BulkThreadResult>;
}

export interface ThreadsSlice
  extends ThreadRows,
    ThreadFetches,
    ThreadRenames,
    PendingSends,
    ThreadMoves,
    ArchivedThreads,
    ThreadRemovals {
  resetThreadsRuntime(): void;
}

export const createThreadsSlice: Slice<ThreadsSlice> = (context) => (set, get) => {
  const runtime = createThreadsRuntime(context, get);
  return {
    ...createThreadRows(context, runtime)(set, get),
    ...createThreadFetches(context, runtime)(set, get),
    ...createThreadRenames(context, runtime)(set, get),
    ...createPendingSends(context, runtime)(set, get),
    ...createThreadMoves(context, runtime)(set, get),
    ...createArchivedThreads(context, runtime)(set, get),
    ...createThreadRemovals(context, runtime)(set, get),
    resetThreadsRuntime: () => runtime.reset(),
  };
};

const createThreadRows: ThreadsPart<ThreadRows> =
  ({ ports, events, clock }, { deletedIds, archiveFlips, stops }) =>
  (set, get) => ({
    threads: [],

    upsertThread(record) {
      const { id, deleteAfter } = record;
      const state = get();
      if (deleteAfter !== null) {
        set(withoutThreads(state, [id]));
        deletedIds.add(id);
        get().dropThreadPrompt(id);
        events.emit('threadDeleted', { threadIds: [id] });
        return;
      }
      const stored = findInList(state.threads, id);
      let thread = mergeThreadRecord(record, stored);
      if (thread === stored || deletedIds.has(id)) return;

      const flip = stored ? archiveFlips.judge(id, thread.archived) : 'news';
      if (stored && flip === 'outdated') thread = { ...thread, archived: stored.archived };
      const archivedChange = stored ? Number(thread.archived) - Number(stored.archived) : 0;
      const threads = withThread(state.threads, thread);
      set({
        threads,
        archivedTotalCount: Math.max(0, state.archivedTotalCount + archivedChange),
        ...settleThreadChanges(state, threads, new Set([id])),
      });
      if (archivedChange === 1 && flip === 'news') events.emit('threadRemotelyArchived', { threadIds: [id] });
    },

    applyThreadTransition(threadId, status, suspendedReason, at) {
      const stored = findInList(get().threads, threadId);
      if (!transitionSupersedes(at, stored?.lastTransitionAt)) return;
      if (stored) {
        const changed = {
          ...stored,
          status,
          suspendedReason: status === 'suspended' ? suspendedReason : null,
          completedAt: isThreadStatusTerminal(status) ? at : null,
          lastTransitionAt: at,
        };
        set(({ threads }) => ({ threads: withThread(threads, changed) }));
      }
      if (isThreadStatusTerminal(status)) stops.get(threadId)?.open();
      if (isThreadStatusTerminal(status)) get().dropThreadPrompt(threadId);
      // The agent will no longer read the messages that it hasn't taken, but the user may still want to send them.
      if (status === 'cancelled' || status === 'failed') get().reclaimUnpromotedToTray(threadId);
      events.emit('threadTransitioned', { threadId, status });
    },

    discardThread(threadId) {
      set(({ threads }) => ({ threads: threads.filter(({ id }) => id !== threadId) }));
    },

    isThreadGone: (threadId) => deletedIds.has(threadId) || findInList(get().threads, threadId)?.archived === true,

    untilStopped: async (threadId) => stops.get(threadId)?.opened,

    async cancelThread(threadId) {
      const stop = createGate();
      stops.set(threadId, stop);
      clock.after(3000, stop.open); // the agent may go on for long
      try {
        await threadsApi.cancel(ports.http, threadId);
        return true;
      } catch (error) {
        stop.open();
        events.emit('opFailed', { op: 'cancelThread', message: 'Failed to cancel thread', error });
        return false;
      }
    },
  });
