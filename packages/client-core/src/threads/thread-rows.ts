/*
 * Writes single thread records, status changes and removals into the store. A record is first
 * checked for deletion and age, then merged with the stored thread, and then put into the list
 * together with the pending changes it settles. A status change carries its own time and skips
 * that merge. Both paths rely on the id sets in `runtime`, which outlive the records themselves.
 */
import { isThreadStatusTerminal } from '@vorn/gateway-api/thread';
import { transitionSupersedes } from '../store/newest-row';
import { endBusySends, settleThreadChanges } from './settled-changes';
import { findInList, withThread } from './thread-list';
import { mergeThreadSnapshot } from './thread-snapshots';
import { withoutThreads } from './thread-updates';
import type { ThreadsPart } from './threads-runtime';
import type { ThreadRows } from './threads-slice';

export const createThreadRows: ThreadsPart<ThreadRows> =
  ({ events }, runtime) =>
  (set, get) => {
    const { optimisticIds, deletedIds, archiveFlips, archiveReading } = runtime;

    return {
      threads: [],

      upsertThread(thread) {
        const { id, updatedAt, deleteAfter } = thread;
        const state = get();
        if (deleteAfter !== null) {
          // A thread that was never stored takes this path too, so its deletion is still
          // remembered and announced.
          set(withoutThreads(state, runtime, [id]));
          deletedIds.add(id);
          events.emit('threadDeleted', { threadIds: [id] });
          return;
        }
        // Answers and pushes travel apart: what was written first may well arrive last.
        const stored = findInList(state.threads, id);
        // Equal times pass, so the later arrival wins. A draft's time comes from another clock and
        // is not compared.
        const isOutdated = stored !== undefined && !optimisticIds.has(id) && stored.updatedAt > updatedAt;
        if (isOutdated || deletedIds.has(id)) return;
        if (thread.lastTransitionAt === null) optimisticIds.add(id);
        else optimisticIds.delete(id);

        let merged = mergeThreadSnapshot(thread, stored);
        const flip = stored ? archiveFlips.judge(id, merged.archived) : 'news';
        if (stored && flip === 'outdated' && merged.archived !== stored.archived) {
          merged = { ...merged, archived: stored.archived };
        }
        // 1 when newly archived, -1 when restored. A thread that was not stored gives 0, even if
        // it arrives archived.
        const archivedChange = stored ? Number(merged.archived) - Number(stored.archived) : 0;
        const threads = merged === stored ? state.threads : withThread(state.threads, merged);
        set({
          threads,
          archivedTotalCount: archiveReading.recount(state.archivedTotalCount, archivedChange),
          ...settleThreadChanges(state, runtime, threads, new Set([id])),
        });
        if (archivedChange === 1 && flip === 'news') events.emit('threadRemotelyArchived', { threadIds: [id] });
      },

      applyThreadTransition(threadId, status, suspendedReason, at) {
        const stored = findInList(get().threads, threadId);
        if (!transitionSupersedes(at, stored?.lastTransitionAt)) return;
        if (stored) {
          const reason = status === 'suspended' ? suspendedReason : null;
          // `updatedAt` stays, or records written between it and `at` would be refused along with
          // their other news.
          const changed = { ...stored, status, suspendedReason: reason, lastTransitionAt: at };
          set(({ threads, pendingThreadSends }) => ({
            threads: withThread(threads, changed),
            pendingThreadSends: endBusySends(pendingThreadSends, (id) => id === threadId),
          }));
        }
        // Runs for threads that are not loaded as well.
        if (isThreadStatusTerminal(status)) get().dropThreadPrompt(threadId);
        // The agent will not read them any more. The user may still want to send them.
        if (status === 'cancelled' || status === 'failed') get().reclaimUnpromotedToTray(threadId);
        events.emit('threadTransitioned', { threadId, status });
      },

      discardThread(threadId) {
        // Leaves `deletedIds` alone, so a later record with this id is still accepted.
        set(({ threads }) => ({ threads: threads.filter(({ id }) => id !== threadId) }));
      },
    };
  };
