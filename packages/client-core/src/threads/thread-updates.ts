import type { VThread } from '@vorn/gateway-api/thread';
import type { VornState } from '../store/vorn-state';
import { settleThreadChanges } from './settled-changes';
import { mergeFetchedThreads } from './thread-snapshots';
import type { ThreadsRuntime } from './threads-runtime';

/** The state with a list, or a page of one, that the service has sent. */
export function withFetchedThreads(
  state: VornState,
  runtime: ThreadsRuntime,
  fetchedById: ReadonlyMap<string, VThread>,
) {
  const fetched = [...fetchedById.values()].filter(({ id }) => !runtime.deletedIds.has(id));
  const threads = mergeFetchedThreads(state.threads, fetched);
  return { threads, ...settleThreadChanges(state, runtime, threads, fetchedById) };
}

/** The state without threads that the service no longer has. */
export function withoutThreads(
  { threads, archivedTotalCount }: VornState,
  { archiveReading }: ThreadsRuntime,
  threadIds: readonly string[],
) {
  const ids = new Set(threadIds);
  const removed = threads.filter(({ id }) => ids.has(id));
  const archivedCount = removed.filter(({ archived }) => archived).length;
  return {
    threads: removed.length > 0 ? threads.filter(({ id }) => !ids.has(id)) : threads,
    archivedTotalCount: archiveReading.recount(archivedTotalCount, -archivedCount),
  };
}
