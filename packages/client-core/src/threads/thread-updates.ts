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
  const { deletedIds, optimisticIds } = runtime;
  const fetched = [...fetchedById.values()].filter(({ id }) => !deletedIds.has(id));
  const isDraft = ({ id }: VThread) => optimisticIds.has(id) && fetchedById.has(id);
  // This machine's clock may be ahead: whatever the service says of a draft is newer.
  const known = state.threads.some(isDraft)
    ? state.threads.map((thread) => (isDraft(thread) ? { ...thread, updatedAt: '' } : thread))
    : state.threads;
  const threads = mergeFetchedThreads(known, fetched);
  for (const { id } of fetched) optimisticIds.delete(id);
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
