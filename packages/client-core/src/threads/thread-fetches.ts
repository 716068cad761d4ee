import { parseThreadStatus } from '@vorn/gateway-api/thread';
import { parseServerPendingPrompt } from '@vorn/gateway-api/thread-event-prompts';
import { threads as threadsApi } from '@vorn/gateway-api/threads';
import { workspaces } from '@vorn/gateway-api/workspaces';
import { z } from '@vorn/gateway-api/z';
import { shareNextRun } from '../store/take-turns';
import { createThreadLookup } from './thread-lookup';
import { withFetchedThreads } from './thread-records';
import { findThreadById } from './thread-selectors';
import type { ThreadsPart } from './threads-runtime';
import type { ThreadFetches } from './threads-slice';

/** The members of a thread's record that a change of its status needs. */
const SalvagedThreadSchema = z.object({ status: z.unknown().optional(), updated_at: z.string() });

export const createThreadFetches: ThreadsPart<ThreadFetches> = (context, runtime) => (set, get) => {
  const { ports, events, clock } = context;
  const { fetchRecord, resolveThreads, resolveOmittedThreads } = createThreadLookup(context, runtime, get);

  return {
    threadsSynced: false,
    childThreadsSynced: new Set(),

    fetchThreads: shareNextRun(clock, async () => {
      try {
        const { items, dropped } = await threadsApi.listAll(ports.http);
        if (dropped > 0) events.emit('rowsDropped', { kind: 'thread', count: dropped });
        set((state) => ({ ...withFetchedThreads(state, runtime, items), threadsSynced: true }));
        return await resolveOmittedThreads(new Set(items.map(({ id }) => id)), { archived: false });
      } catch (error) {
        ports.onHttpError('fetchThreads', error);
        return false;
      }
    }),

    async fetchThread(threadId) {
      try {
        const { unreadable, pendingPrompts } = await fetchRecord(threadId, 'fetchThread');
        const salvaged = SalvagedThreadSchema.safeParse(unreadable).data;
        if (salvaged) {
          get().applyThreadTransition(threadId, parseThreadStatus(salvaged.status), null, salvaged.updated_at);
        }
        const prompt = pendingPrompts.length > 0 ? parseServerPendingPrompt(pendingPrompts[0]) : null;
        if (prompt) get().surfacePendingPrompt(threadId, prompt);
      } catch (error) {
        ports.onHttpError('fetchThread', error);
      }
    },

    async fetchWorkspaceMates(threadIds) {
      if (!get().archivedHasMore) return;
      const fetchMates = async (workspaceId: string) => {
        const { thread_ids } = await workspaces.get(ports.http, workspaceId);
        await resolveThreads(thread_ids.filter((id) => !findThreadById(get(), id)));
      };
      const workspaceIds = new Set(threadIds.flatMap((id) => findThreadById(get(), id)?.workspaceId ?? []));
      try {
        await Promise.all([...workspaceIds].map(fetchMates));
      } catch (error) {
        ports.onHttpError('fetchWorkspaceMates', error);
      }
    },

    fetchChildThreads(parentThreadId) {
      const refresh = async () => {
        const { items } = await threadsApi.listChildren(ports.http, parentThreadId);
        for (const child of items) get().upsertThread(child);
        const { childThreadsSynced } = get();
        if (childThreadsSynced.has(parentThreadId)) return;
        set({ childThreadsSynced: new Set(childThreadsSynced).add(parentThreadId) });
      };
      return runtime.childSeedGates.run(parentThreadId, refresh, { trigger: 'ambient' });
    },

    async cancelThread(threadId) {
      try {
        await threadsApi.cancel(ports.http, threadId);
        return true;
      } catch (error) {
        events.emit('opFailed', { op: 'cancelThread', message: 'Failed to cancel thread', error });
        return false;
      }
    },
  };
};
