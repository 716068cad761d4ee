import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { withFetchedThreads } from './thread-updates';
import type { ThreadsPart } from './threads-runtime';
import type { ArchivedThreads } from './threads-slice';

const ARCHIVED_PAGE_SIZE = 50;

export const createArchivedThreads: ThreadsPart<ArchivedThreads> =
  ({ ports, events }, runtime) =>
  (set, get) => {
    const { archiveReading } = runtime;

    const fetchPage = async (page: ReturnType<typeof archiveReading.beginPage>, offset: number) => {
      const { parsed, totalCount } = await threadsApi.listArchived(ports.http, ARCHIVED_PAGE_SIZE, offset);
      const { items, dropped } = parsed;
      if (dropped > 0) events.emit('rowsDropped', { kind: 'archived thread', count: dropped });
      const isUndisturbed = page.isUndisturbed();
      if (isUndisturbed) archiveReading.position = offset + items.length + dropped;
      set((state) => ({
        ...withFetchedThreads(state, runtime, new Map(items.map((thread) => [thread.id, thread]))),
        archivedTotalCount: isUndisturbed ? totalCount : state.archivedTotalCount,
      }));
    };

    return {
      archivedTotalCount: 0,
      archivedLoadingMore: false,

      async fetchArchivedThreads() {
        const page = archiveReading.beginPage();
        try {
          await fetchPage(page, 0);
        } catch (error) {
          if (page.isUndisturbed()) {
            set((state) => ({ threads: state.threads.filter(({ archived }) => !archived), archivedTotalCount: 0 }));
          }
          events.emit('opFailed', { op: 'fetchArchivedThreads', message: 'Failed to load archived threads', error });
          return;
        }
        // Threads were archived or restored meanwhile, and the total is still unknown.
        if (page.isNewest() && !page.isUndisturbed()) await get().fetchArchivedThreads();
      },

      async loadMoreArchivedThreads() {
        const { archivedLoadingMore, archivedTotalCount } = get();
        if (archivedLoadingMore || archiveReading.position >= archivedTotalCount) return;
        set({ archivedLoadingMore: true });
        try {
          await fetchPage(archiveReading.beginPage(), archiveReading.position);
        } catch (error) {
          ports.onHttpError('loadMoreArchivedThreads', error);
        } finally {
          set({ archivedLoadingMore: false });
        }
      },
    };
  };
