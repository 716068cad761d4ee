/*
 * Keeps the loaded threads in step with the service's records and status events. Records are
 * merged into the stored row, while a status event counts only if its time supersedes the row's
 * last transition. Ids of deleted threads go into `deletedIds`, which the runtime shares, so that
 * a late record can't bring a thread back. The store is written before the events go out, so
 * listeners that read it find the new state.
 */
import { isThreadStatusTerminal } from '@vorn/gateway-api/thread';
import { transitionSupersedes } from '../store/newest-row';
import { settleThreadChanges } from './settled-changes';
import { findInList, withThread } from './thread-list';
import { mergeThreadRecord, withoutThreads } from './thread-records';
import type { ThreadsPart } from './threads-runtime';
import type { ThreadRows } from './threads-slice';

export const createThreadRows: ThreadsPart<ThreadRows> =
  ({ events }, { deletedIds, archiveFlips }) =>
  (set, get) => ({
    threads: [],

    upsertThread(record) {
      const { id, deleteAfter } = record;
      const state = get();
      if (deleteAfter !== null) {
        set(withoutThreads(state, [id]));
        deletedIds.add(id);
        events.emit('threadDeleted', { threadIds: [id] });
        return;
      }
      const stored = findInList(state.threads, id);
      let thread = mergeThreadRecord(record, stored);
      if (thread === stored || deletedIds.has(id)) return;

      const flip = stored ? archiveFlips.judge(id, thread.archived) : 'news';
      // An outdated archive flag yields to the stored one, but the record's other fields are still
      // taken.
      if (stored && flip === 'outdated') thread = { ...thread, archived: stored.archived };
      // 1 when the thread was archived, -1 when it was restored. A thread that is new to the list
      // gives 0 even if it is archived, so loading it leaves the total alone.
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
      // A transition of a thread that isn't loaded changes no row, but the steps below still run
      // for it.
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
      if (isThreadStatusTerminal(status)) get().dropThreadPrompt(threadId);
      // The agent will no longer read the messages that it hasn't taken, but the user may still want to send them.
      if (status === 'cancelled' || status === 'failed') get().reclaimUnpromotedToTray(threadId);
      events.emit('threadTransitioned', { threadId, status });
    },

    discardThread(threadId) {
      set(({ threads }) => ({ threads: threads.filter(({ id }) => id !== threadId) }));
    },

    isThreadGone: (threadId) => deletedIds.has(threadId) || findInList(get().threads, threadId)?.archived === true,
  });
