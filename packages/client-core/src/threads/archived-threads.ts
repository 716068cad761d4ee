import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { findInList } from './find-in-list';
import { createThreadLookup } from './thread-fetches';
import { withFetchedThreads } from './thread-records';
import type { ThreadsPart } from './threads-runtime';
import type { ArchivedThreads } from './threads-slice';

const ARCHIVED_PAGE_SIZE = 50;

export const createArchivedThreads: ThreadsPart<ArchivedThreads> = (context, runtime) => (set, get) => {
  const { ports, events } = context;
  const { resolveOmittedThreads } = createThreadLookup(context, runtime, get);

  /** The threads that were read, page by page. A new first page starts over. */
  let read = { ids: new Set<string>(), dropped: 0 };
  let requests = 0;

  /**
   * The offset of the next page: how many of the threads that were read are still archived. Threads enter and leave the
   * archive between two pages. An offset that is too low repeats some threads, one that is too high could skip some.
   */
  const nextPlace = () => {
    const ids = [...read.ids].filter((id) => findInList(get().threads, id)?.archived);
    return ids.length + read.dropped;
  };

  /** Identifies a request. Its total is outdated once a later request has begun or the count has changed. */
  const claimArchivedCount = () => {
    const request = ++requests;
    const { archivedTotalCount } = get();
    const isNewest = () => request === requests;
    return { isNewest, isHeld: () => isNewest() && get().archivedTotalCount === archivedTotalCount };
  };

  const fetchPage = async (claim: ReturnType<typeof claimArchivedCount>, offset: number) => {
    const { parsed, totalCount } = await threadsApi.listArchived(ports.http, ARCHIVED_PAGE_SIZE, offset);
    const { items, dropped } = parsed;
    if (dropped > 0) events.emit('rowsDropped', { kind: 'archived thread', count: dropped });
    if (offset === 0) read = { ids: new Set(), dropped: 0 };
    // When threads leave the archive, those behind them move up, and this page may have skipped some. So its threads
    // don't count as read, and the next page begins earlier.
    const haveSomeLeft = offset > 0 && (nextPlace() < offset || totalCount < get().archivedTotalCount);
    if (!haveSomeLeft) {
      read = { ids: new Set([...read.ids, ...items.map(({ id }) => id)]), dropped: read.dropped + dropped };
    }
    const isHeld = claim.isHeld();
    const rowCount = items.length + dropped;
    const archivedHasMore = haveSomeLeft || (rowCount > 0 && offset + rowCount < totalCount);
    set((state) => ({
      archivedHasMore,
      ...withFetchedThreads(state, runtime, items),
      archivedTotalCount: isHeld ? totalCount : state.archivedTotalCount,
    }));
    if (isHeld && nextPlace() >= totalCount) await resolveOmittedThreads(read.ids, { archived: true });
    return isHeld;
  };

  let loadingMore: Promise<boolean> | null = null;
  const loadMore = async () => {
    if (!get().archivedHasMore) return false;
    set({ archivedLoadingMore: true });
    try {
      await fetchPage(claimArchivedCount(), nextPlace());
      return true;
    } catch (error) {
      ports.onHttpError('loadMoreArchivedThreads', error);
      return false;
    } finally {
      set({ archivedLoadingMore: false });
    }
  };

  return {
    archivedTotalCount: 0,
    archivedHasMore: false,
    archivedLoadingMore: false,

    async fetchArchivedThreads() {
      const claim = claimArchivedCount();
      try {
        // Without a valid total, nobody can tell whether there are more.
        const isHeld = await fetchPage(claim, 0);
        return isHeld || !claim.isNewest() || (await get().fetchArchivedThreads());
      } catch (error) {
        events.emit('opFailed', { op: 'fetchArchivedThreads', message: 'Failed to load archived threads', error });
        return false;
      }
    },

    loadMoreArchivedThreads() {
      loadingMore ??= loadMore().finally(() => {
        loadingMore = null;
      });
      return loadingMore;
    },
  };
};
