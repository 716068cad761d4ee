import type { VThread } from '@vorn/gateway-api/thread';
import type { Workspace } from '@vorn/gateway-api/workspaces';
import { areSame } from '../store/are-same';
import { settleWhere } from '../store/overlay';
import { isSameData } from '../store/same-data';
import type { VornState } from '../store/vorn-store';
import { findInList } from './find-in-list';
import { isSendCarriedBy } from './pending-sends';
import type { ThreadsRuntime } from './threads-runtime';

// Responses and pushes use different connections, so an older record of a thread may arrive after a newer one.

/** Returns the stored thread with what is newer in the record, or the same object when nothing is. */
export function mergeThreadRecord(record: VThread, stored: VThread | undefined): VThread {
  if (!stored) return record;
  if (isWrittenAfter(stored, record.updatedAt)) return stored;
  const merged = {
    ...record,
    enableThinking: record.enableThinking ?? stored.enableThinking,
    reasoningEffort: record.reasoningEffort === undefined ? stored.reasoningEffort : record.reasoningEffort,
    reasoningByModel: record.reasoningByModel ?? stored.reasoningByModel,
  };
  // The status has changed since the record was written.
  if (stored.lastTransitionAt !== null && stored.lastTransitionAt > record.updatedAt) {
    merged.status = stored.status;
    merged.suspendedReason = stored.suspendedReason;
    merged.completedAt = stored.completedAt;
    merged.lastTransitionAt = stored.lastTransitionAt;
  }
  // So has the project, with that of the workspace.
  if (stored.movedAt && stored.movedAt > record.updatedAt) {
    merged.projectId = stored.projectId;
    merged.movedAt = stored.movedAt;
  }
  return isSameData(merged, stored) ? stored : merged;
}

/** Returns the thread after its workspace was moved. Older news of it may still arrive, and counts for all but the project. */
export function movedWith({ projectId, updatedAt }: Workspace, thread: VThread): VThread {
  return isWrittenAfter(thread, updatedAt) ? thread : { ...thread, projectId, movedAt: updatedAt };
}

/** False for a thread as it was created: the client that did so took its own clock, which may be ahead. */
function isWrittenAfter({ createdAt, updatedAt }: VThread, time: string) {
  return createdAt !== updatedAt && updatedAt > time;
}

/** Merges a fetched list, or a page of one, into the state. Threads that it lacks stay. */
export function withFetchedThreads(state: VornState, { deletedIds }: ThreadsRuntime, fetched: readonly VThread[]) {
  // When the list changes between two pages, both can contain the same thread.
  const records = new Map(fetched.map((record) => [record.id, record]));
  for (const id of deletedIds) records.delete(id);
  const merged = [
    ...state.threads.filter(({ id }) => !records.has(id)),
    ...Array.from(records.values(), (record) => mergeThreadRecord(record, findInList(state.threads, record.id))),
  ];
  const threads = areSame(merged, state.threads) ? state.threads : merged;
  return { threads, ...settleThreadChanges(state, threads, records) };
}

/** The state without threads that were deleted. */
export function withoutThreads({ threads, archivedTotalCount }: VornState, threadIds: readonly string[]) {
  const ids = new Set(threadIds);
  const removed = threads.filter(({ id }) => ids.has(id));
  return {
    threads: removed.length > 0 ? threads.filter(({ id }) => !ids.has(id)) : threads,
    archivedTotalCount: Math.max(0, archivedTotalCount - removed.filter(({ archived }) => archived).length),
  };
}

/**
 * Returns the renames and sends that are still pending after records have `arrived`, which `threads` already contains.
 * They are removed once the service's own records show their effect.
 */
export function settleThreadChanges(
  state: VornState,
  threads: readonly VThread[],
  arrived: { has(threadId: string): boolean },
): Pick<VornState, 'pendingThreadRenames' | 'pendingThreadSends'> {
  const find = (threadId: string) => (arrived.has(threadId) ? findInList(threads, threadId) : undefined);
  return {
    // Until the rename is sent, a record with this title is an old one, and others with another title may follow.
    pendingThreadRenames: settleWhere(
      state.pendingThreadRenames,
      ({ key, patch }) => patch.isSent === true && find(key)?.title === patch.title,
    ),
    pendingThreadSends: settleWhere(state.pendingThreadSends, (send) => isSendCarriedBy(find(send.key), send)),
  };
}
